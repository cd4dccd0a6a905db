#include "App/Sessions/NotificationDelegate.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Notifications.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Platform.h"
#include "Sessions/Watching/AgentWaitClickBack.h"

NotificationDelegate::NotificationDelegate(AppState &app) : m_app(app)
{
    Notifications &notifications = *Platform::current().notifications;
    notifications.setFilter([this](const Notification &notification) { return willPresent(notification); });
    connect(&notifications, &Notifications::clicked, this, &NotificationDelegate::didReceive);
    connect(&notifications, &Notifications::undelivered, this, &NotificationDelegate::showInIsland);
}

NotificationDelegate::~NotificationDelegate()
{
    Platform::current().notifications->setFilter({});
}

bool NotificationDelegate::willPresent(const Notification &notification) const
{
    // Where nothing else is open, the closed island keeps the keys, and says nothing.
    const bool isInFront =
        m_app.island()->isExpanded() && Platform::current().applications->isActive() && !ScreenLock::shared().isOn();
    return !notification.category.isEmpty() || !isInFront; // one with a category tells what the island may not show
}

void NotificationDelegate::didReceive(const Notification &notification)
{
    if (notification.category == AgentWaitClickBack::category)
        m_app.sessions()->openAgentWaitNotification(AgentWaitClickBack::sessionId(notification.userInfo));
}

void NotificationDelegate::showInIsland(const Notification &notification)
{
    m_app.activity()->setStatusMessage(notification.body.isEmpty() ? notification.title : notification.body);
}

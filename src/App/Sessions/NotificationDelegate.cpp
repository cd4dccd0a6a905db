#include "App/Sessions/NotificationDelegate.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandHover.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Notifications.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Platform.h"
#include "Sessions/Watching/AgentWaitClickBack.h"

using namespace std::chrono_literals;

constexpr auto readingTime = 2s; ///< a text that was shown for less may not have been read

NotificationDelegate::NotificationDelegate(AppState &app) : m_app(app)
{
    Notifications &notifications = *Platform::current().notifications;
    notifications.setFilter([this](const Notification &notification) { return willPresent(notification); });
    connect(&notifications, &Notifications::clicked, this, &NotificationDelegate::didReceive);
    connect(&notifications, &Notifications::undelivered, this, &NotificationDelegate::showInIsland);
    const IslandState &island = *app.island();
    connect(&island, &IslandState::surfaceChanged, this, &NotificationDelegate::followReading);
    connect(&island, &IslandState::showSettingsChanged, this, &NotificationDelegate::followReading);
    connect(&island, &IslandState::islandPaneChanged, this, &NotificationDelegate::followReading);
    connect(&ScreenLock::shared(), &ScreenLock::changed, this, &NotificationDelegate::followReading);
}

NotificationDelegate::~NotificationDelegate()
{
    Platform::current().notifications->setFilter({});
}

bool NotificationDelegate::willPresent(const Notification &notification) const
{
    // If no other window is open the program is active with a closed island, too, which shows no news.
    const bool isInFront =
        m_app.island()->isExpanded() && Platform::current().applications->isActive() && !ScreenLock::shared().isOn();
    // A notification with a category tells what the island may not show.
    return !notification.category.isEmpty() || !isInFront;
}

void NotificationDelegate::didReceive(const Notification &notification)
{
    if (notification.category == AgentWaitClickBack::category)
        m_app.sessions()->openAgentWaitNotification(AgentWaitClickBack::sessionId(notification.userInfo));
    else
        m_app.island()->open(IslandState::Opening::FromAfar, IslandPane::Chat);
}

void NotificationDelegate::showInIsland(const Notification &notification)
{
    m_app.activity()->setStatusMessage(notification.body.isEmpty() ? notification.title : notification.body);
    if (notification.isLasting && !ScreenLock::shared().isOn()) // nobody would see the status line in a closed island
        m_app.island()->open(IslandState::Opening::Result, IslandPane::Chat);
}

/// The chat has the words of a timer or reminder, too. They count as read once the user turns away from the chat:
/// when it opened, nobody may have been there.
void NotificationDelegate::followReading()
{
    const IslandState &island = *m_app.island();
    const bool isLocked = ScreenLock::shared().isOn();
    const bool isShown = island.showsChat();
    if (isShown == m_readingSince.has_value())
        return;
    const Clock &clock = *Platform::current().clock;
    const auto since = std::exchange(m_readingSince, isShown ? std::optional(clock.elapsed()) : std::nullopt);
    const bool isByUser = !island.isExpanded() || island.hover().isHovering();
    if (since && clock.elapsed() - *since >= readingTime && isByUser && !isLocked)
        Platform::current().notifications->noteRead(clock.now().addDuration(-readingTime));
}

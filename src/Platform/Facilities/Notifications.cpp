#include "Platform/Facilities/Notifications.h"

#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Platform.h"

#include <QUuid>

using namespace Qt::StringLiterals;

void Notifications::post(Notification notification)
{
    if (m_isPresented && !m_isPresented(notification))
        return;
    if (notification.identifier.isEmpty())
        notification.identifier = QUuid::createUuid().toString();
    if (!notification.moment.isValid())
        notification.moment = Platform::current().clock->now();
    const ScreenLock &lock = ScreenLock::shared();
    if (!lock.isOn())
        return show(notification);
    // The desktop may draw it above the locker, for everybody to read.
    Notification withoutWords = notification;
    withoutWords.title = notification.title.section(u" · "_s, 0, 0);
    withoutWords.body.clear();
    m_held.removeIf([&](const Notification &held) { return held.identifier == notification.identifier; });
    m_held << notification;
    connect(&lock, &ScreenLock::changed, this, &Notifications::showHeld, Qt::UniqueConnection);
    show(withoutWords);
}

void Notifications::showHeld()
{
    if (!ScreenLock::shared().isOn())
        for (const Notification &notification : std::exchange(m_held, {}))
            show(notification);
}

#include "moc_Notifications.cpp"

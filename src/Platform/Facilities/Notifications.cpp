#include "Platform/Facilities/Notifications.h"

#include "Platform/Facilities/ScreenLock.h"

using namespace Qt::StringLiterals;

void Notifications::post(const Notification &notification)
{
    if (m_isPresented && !m_isPresented(notification))
        return;
    const ScreenLock &lock = ScreenLock::shared();
    if (!lock.isOn())
        return show(notification);
    // The desktop may draw it above the locker, for everybody to read.
    Notification withoutWords = notification;
    withoutWords.title = notification.title.section(u" · "_s, 0, 0);
    withoutWords.body.clear();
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

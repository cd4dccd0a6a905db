#pragma once

#include <QtDBus/QDBusConnection>
#include <QtDBus/QDBusServiceWatcher>
#include <QObject>

class QDBusMessage;
class ScreenLock;

/// Hears from the desktops' screen savers whether they cover the screen. Each desktop has its own name for the same words.
class ScreenSaverWatch : public QObject
{
    Q_OBJECT

public:
    /// Becomes a child of `lock`.
    ScreenSaverWatch(ScreenLock &lock, QDBusConnection sessionBus);

private:
    Q_SLOT void activeChanged(bool isActive, const QDBusMessage &message);

    ScreenLock &m_lock;
    QDBusServiceWatcher m_locker; ///< one that is killed doesn't say that the screen is free
};

#pragma once

#include <QtDBus/QDBusConnection>
#include <QtDBus/QDBusServiceWatcher>
#include <QObject>

class QDBusMessage;
class ScreenLock;

/// Hears from the desktop's screen saver whether it covers the screen. Each desktop has its own name for the same
/// interface.
class ScreenSaverWatch : public QObject
{
    Q_OBJECT

public:
    /// Becomes a child of `lock`.
    ScreenSaverWatch(ScreenLock &lock, QDBusConnection sessionBus);

private:
    Q_SLOT void activeChanged(bool isActive, const QDBusMessage &message);

    ScreenLock &m_lock;
    QDBusServiceWatcher m_locker; ///< sees the end of a killed screen saver, which can't say that the screen is free
};

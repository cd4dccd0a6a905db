#pragma once

#include <QtDBus/QDBusConnection>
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
    Q_SLOT void activeChanged(bool isActive);

    ScreenLock &m_lock;
};

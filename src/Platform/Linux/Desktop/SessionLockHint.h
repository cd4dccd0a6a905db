#pragma once

#include <QtDBus/QDBusConnection>
#include <QObject>

class ScreenLock;

/// What the login manager was told of our session. GNOME, KDE and xss-lock tell it when they lock.
class SessionLockHint : public QObject
{
    Q_OBJECT

public:
    /// Becomes a child of `lock`.
    SessionLockHint(ScreenLock &lock, QDBusConnection systemBus);

private:
    Q_SLOT void read();

    ScreenLock &m_lock;
    QDBusConnection m_bus;
};

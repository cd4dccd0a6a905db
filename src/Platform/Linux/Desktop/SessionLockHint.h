#pragma once

#include <QtDBus/QDBusConnection>
#include <QObject>

class ScreenLock;

/// Whether this session is locked, as the login manager knows it. GNOME, KDE and xss-lock tell it when they lock.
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

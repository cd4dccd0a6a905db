/*
 * Passes on the login manager's signal about sleep as `didWake`.
 */
#include "Platform/Linux/SystemPower.h"

#include <QDBusConnection>

using namespace Qt::StringLiterals;

SystemPower::SystemPower(QDBusConnection systemBus)
{
    systemBus.connect(u"org.freedesktop.login1"_s, u"/org/freedesktop/login1"_s, u"org.freedesktop.login1.Manager"_s,
                      u"PrepareForSleep"_s, this, SLOT(prepareForSleep(bool)));
}

void SystemPower::prepareForSleep(bool isFallingAsleep)
{
    // The signal comes with true before sleep and with false after it, and only the latter matters
    // here.
    if (!isFallingAsleep)
        Q_EMIT didWake();
}

#include "moc_SystemPower.cpp"

#pragma once

#include "Platform/Facilities/Power.h"

class QDBusConnection;

/// Hears of sleep from the login manager on the system bus.
class SystemPower : public Power
{
    Q_OBJECT

public:
    explicit SystemPower(QDBusConnection systemBus);

private:
    Q_SLOT void prepareForSleep(bool isFallingAsleep);
};

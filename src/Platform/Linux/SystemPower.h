#pragma once

#include "Platform/Power.h"

/// Hears of sleep from the login manager on the system bus.
class SystemPower : public Power
{
    Q_OBJECT

public:
    SystemPower();

private:
    Q_SLOT void prepareForSleep(bool isFallingAsleep);
};

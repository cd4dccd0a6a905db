/*
 * Implements the clock with the system's own time and Qt's timers.
 */
#pragma once

#include "Platform/Facilities/Clock.h"

class SystemClock : public Clock
{
public:
    QDateTime now() const override;
    Duration elapsed() const override;
    void after(Duration delay, const QObject *context, std::function<void()> work) override;
};

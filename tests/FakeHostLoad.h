/*
 * Answers questions about the machine's load with whatever the test has put into three optionals,
 * which begin empty, meaning no reading.
 */
#pragma once

#include "Platform/Facilities/HostLoad.h"

class FakeHostLoad : public HostLoad
{
public:
    std::optional<ProcessorTicks> ticks;
    std::optional<Memory> memoryUse;
    std::optional<Volume> disk;

    std::optional<ProcessorTicks> processorTicks() const override { return ticks; }
    std::optional<Memory> memory() const override { return memoryUse; }
    /* Every path gets the same volume. */
    std::optional<Volume> volume(const QString &) const override { return disk; }
};

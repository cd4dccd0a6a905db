/*
 * Copies processor, memory and disk load from the shared monitor into the footer's published
 * values. One slot serves both triggers, a new sample and a change of `isShown`.
 */
#include "Notch/Footer/FooterReadouts.h"

#include "System/SystemResourceMonitor.h"

FooterReadouts::FooterReadouts()
{
    using Monitor = SystemResourceMonitor;
    // These figures are set last in their samples, so the others are new by then.
    for (const auto signal :
         {&Monitor::cpuPercentChanged, &Monitor::memoryPercentChanged, &Monitor::diskPercentChanged})
        connect(&Monitor::shared(), signal, this, &FooterReadouts::follow);
    // Copies at once when the footer appears, so that it doesn't show the figures of its last
    // showing until the next sample.
    connect(this, &FooterReadouts::isShownChanged, this, &FooterReadouts::follow);
}

void FooterReadouts::follow()
{
    if (!isShown())
        return;
    const SystemResourceMonitor &load = SystemResourceMonitor::shared();
    setProcessor(IslandFooterPolicy::processor(load.cpuPercent()));
    setMemory(IslandFooterPolicy::memory(load.memoryUsedGB(), load.memoryTotalGB(), load.memoryPercent()));
    setDisk(
        IslandFooterPolicy::disk(load.diskUsedGB(), load.diskTotalGB(), load.diskPercent(), load.diskIsSolidState()));
}

#include "moc_FooterReadouts.cpp"

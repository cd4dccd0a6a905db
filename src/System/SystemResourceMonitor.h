#pragma once

#include "Platform/Facilities/Clock.h"
#include "Platform/Facilities/HostLoad.h"
#include "Platform/Force.h"
#include "Platform/Published.h"

/// How busy and how full this machine is. It looks only when `sampleNow` is called. A value that the system doesn't
/// tell stays.
class SystemResourceMonitor : public QObject
{
    Q_OBJECT
    PUBLISHED(double, cpuPercent, setCpuPercent) ///< smoothed
    PUBLISHED(double, memoryUsedGB, setMemoryUsedGB)
    PUBLISHED(double, memoryTotalGB, setMemoryTotalGB)
    PUBLISHED(double, memoryPercent, setMemoryPercent)
    PUBLISHED(double, diskUsedGB, setDiskUsedGB) ///< of the home folder's volume
    PUBLISHED(double, diskTotalGB, setDiskTotalGB)
    PUBLISHED(double, diskPercent, setDiskPercent)
    PUBLISHED(double, diskFreeGB, setDiskFreeGB)
    PUBLISHED_OPTIONAL(bool, diskIsSolidState, setDiskIsSolidState)

public:
    static SystemResourceMonitor &shared();
    SystemResourceMonitor();

    double memoryFreeGB() const { return std::max(memoryTotalGB() - memoryUsedGB(), 0.0); }

    /// The disk's figures come a moment later, and without force only every 45 seconds.
    void sampleNow(Force forceDisk);

private:
    void sampleCPU();
    void sampleMemory();
    void sampleDisk();
    void publishDisk(const HostLoad::Volume &volume);

    std::optional<HostLoad::ProcessorTicks> m_prevCPU;
    Clock::Duration m_lastDiskSampleAt{};
    bool m_isSamplingDisk = false;
};

#include "System/SystemResourceMonitor.h"

#include "Platform/Background.h"
#include "Platform/Platform.h"

#include <cmath>

using namespace std::chrono_literals;

constexpr auto diskSampleInterval = 45s;
constexpr double bytesPerGB = 1 << 30;
constexpr double newSampleWeight = 0.65;

static double percent(double part, double whole)
{
    return whole > 0 ? part / whole * 100 : 0;
}

SystemResourceMonitor &SystemResourceMonitor::shared()
{
    return Platform::current().shared<SystemResourceMonitor>();
}

SystemResourceMonitor::SystemResourceMonitor()
{
    sampleNow(Force::Yes);
}

void SystemResourceMonitor::sampleNow(Force forceDisk)
{
    sampleCPU();
    sampleMemory();
    const Clock::Duration now = Platform::current().clock->elapsed();
    if (forceDisk == Force::No && now - m_lastDiskSampleAt < diskSampleInterval)
        return;
    sampleDisk();
    m_lastDiskSampleAt = now;
}

void SystemResourceMonitor::sampleCPU()
{
    const auto ticks = Platform::current().hostLoad->processorTicks();
    if (!ticks)
        return;
    const auto before = std::exchange(m_prevCPU, ticks);
    if (!before)
        return;
    const auto busy = qint64(ticks->user + ticks->system + ticks->nice - before->user - before->system - before->nice);
    const auto idle = qint64(ticks->idle - before->idle);
    if (busy < 0 || idle < 0 || busy + idle == 0) // after counters that went back, the next sample begins anew
        return;
    setCpuPercent(std::lerp(cpuPercent(), percent(double(busy), double(busy + idle)), newSampleWeight));
}

void SystemResourceMonitor::sampleMemory()
{
    const auto memory = Platform::current().hostLoad->memory();
    if (!memory)
        return;
    setMemoryTotalGB(double(memory->totalBytes) / bytesPerGB);
    setMemoryUsedGB(double(std::min(memory->usedBytes, memory->totalBytes)) / bytesPerGB);
    setMemoryPercent(percent(memoryUsedGB(), memoryTotalGB()));
}

/// On another thread: a home folder on the network can take its time.
void SystemResourceMonitor::sampleDisk()
{
    if (std::exchange(m_isSamplingDisk, true))
        return;
    const Platform &platform = Platform::current();
    Background::run(
        this, [&platform] { return platform.hostLoad->volume(platform.folders.home); },
        [this](const std::optional<HostLoad::Volume> &volume) {
            m_isSamplingDisk = false;
            if (volume)
                publishDisk(*volume);
        });
}

void SystemResourceMonitor::publishDisk(const HostLoad::Volume &volume)
{
    if (volume.isSolidState)
        setDiskIsSolidState(volume.isSolidState);
    if (volume.totalBytes <= 0)
        return;
    setDiskTotalGB(double(volume.totalBytes) / bytesPerGB);
    setDiskFreeGB(double(volume.availableBytes) / bytesPerGB);
    setDiskUsedGB(std::max(diskTotalGB() - diskFreeGB(), 0.0));
    setDiskPercent(percent(diskUsedGB(), diskTotalGB()));
}

#include "moc_SystemResourceMonitor.cpp"

/*
 * Measures processor, memory and disk from the kernel's counters. A source that can't be read or
 * parsed gives no value rather than zeros.
 */
#include "Platform/Linux/LinuxHostLoad.h"

#include <QFile>

#include <fstream>

#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/sysmacros.h>

static std::optional<bool> isSolidState(dev_t device)
{
    // Device 8:1 is looked up as "/sys/dev/block/8:1". A file system without a block device, such
    // as tmpfs, has no flag there, and the answer is none.
    const std::string folder = "/sys/dev/block/" + std::to_string(major(device)) + ':' + std::to_string(minor(device));
    for (const char *flag : {"/queue/rotational", "/../queue/rotational"}) { // of a whole disk; of a partition's disk
        if (bool rotates = false; std::ifstream(folder + flag) >> rotates)
            return !rotates;
    }
    return {};
}

std::optional<HostLoad::ProcessorTicks> LinuxHostLoad::processorTicks() const
{
    std::string label;
    quint64 user = 0, nice = 0, system = 0, idle = 0, waiting = 0, interrupts = 0, softInterrupts = 0, stolen = 0;
    std::ifstream counters("/proc/stat");
    // The first line sums up all processors since boot, so a load is the difference between two
    // readings.
    if (!(counters >> label >> user >> nice >> system >> idle >> waiting >> interrupts >> softInterrupts >> stolen))
        return {};
    return ProcessorTicks{
        .user = user, .system = system + interrupts + softInterrupts + stolen, .idle = idle + waiting, .nice = nice};
}

std::optional<HostLoad::Memory> LinuxHostLoad::memory() const
{
    std::ifstream figures("/proc/meminfo");
    std::string label, unit;
    qint64 kibibytes = 0, total = 0;
    // Reading the rest of the line also copes with figures that have no unit. "MemTotal:" comes
    // first in the file, so total is set by the time "MemAvailable:" ends the search.
    while (figures >> label >> kibibytes && std::getline(figures, unit)) {
        if (label == "MemTotal:")
            total = kibibytes;
        else if (label == "MemAvailable:")
            return Memory{.totalBytes = total * 1024, .usedBytes = (total - kibibytes) * 1024};
    }
    return {};
}

std::optional<HostLoad::Volume> LinuxHostLoad::volume(const QString &path) const
{
    const QByteArray name = QFile::encodeName(path);
    struct statvfs space{};
    struct stat file{};
    if (statvfs(name.constData(), &space) != 0 || stat(name.constData(), &file) != 0)
        return {};
    // Available is what users other than root may fill; blocks reserved for root are left out.
    return Volume{.totalBytes = qint64(space.f_blocks * space.f_frsize),
                  .availableBytes = qint64(space.f_bavail * space.f_frsize),
                  .isSolidState = isSolidState(file.st_dev)};
}

/*
 * Describes the machine and keeps the description in the settings. `current` returns the stored
 * snapshot if it was taken today and no new one is forced; otherwise it captures one and stores it
 * with its day. `lastKnown` reads the stored one without regard to the day. The load line is
 * separate: it comes from the resource monitor and is not stored.
 */
#include "System/HostHardwareProfile.h"

#include "Platform/Facilities/HostLoad.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Settings/BrillhavenSettings.h"
#include "System/SystemResourceMonitor.h"

using HostHardwareProfile::Snapshot;
using namespace Qt::StringLiterals;

static constexpr QStringView profileKey = u"brillhaven.hostHardwareProfileV1";
static constexpr TextSetting profileDay{u"brillhaven.hostHardwareProfileDay"};

static QString orDash(const QString &text)
{
    return text.isEmpty() ? u"—"_s : text;
}

// What the platform doesn't know stays empty, or 0 for the memory, and the texts below treat that
// as unknown. Only the model name has substitutes, first the identifier and then "Computer", so a
// captured snapshot has one in any case.
static Snapshot capture()
{
    const Platform &platform = Platform::current();
    const HostLoad::Hardware found = platform.hostLoad->hardware();
    const qint64 memoryBytes = platform.hostLoad->memory().value_or(HostLoad::Memory()).totalBytes;
    const QString model = found.modelName.isEmpty() ? found.modelIdentifier : found.modelName;
    // Memory is rounded to whole units of 2^30 bytes: 17,000,000,000 bytes are 15.83 of them and
    // give 16.
    return {.modelName = model.isEmpty() ? u"Computer"_s : model,
            .modelIdentifier = found.modelIdentifier,
            .chip = found.processor,
            .cpuCores = found.cores > 0 ? QString::number(found.cores) : QString(),
            .memoryGB = qRound(double(memoryBytes) / (1 << 30)),
            .gpu = found.graphics,
            .osVersion = found.systemVersion,
            .arch = found.architecture};
}

QString Snapshot::markdown() const
{
    // Each line is kept even if its value is unknown, with a dash in its place, so the list has
    // the same shape on every machine.
    const QStringList lines{u"- Model: %1 (%2)"_s.arg(orDash(modelName), orDash(modelIdentifier)),
                            u"- Chip: "_s + orDash(chip),
                            u"- CPU cores: "_s + orDash(cpuCores),
                            u"- Memory: "_s + orDash(memoryGB > 0 ? u"%1 GB"_s.arg(memoryGB) : QString()),
                            u"- GPU: "_s + orDash(gpu),
                            u"- Arch: "_s + orDash(arch),
                            u"- %1: %2"_s.arg(Platform::current().hostLoad->systemName(), orDash(osVersion))};
    return lines.join(u'\n');
}

QString Snapshot::oneLiner() const
{
    QStringList parts{modelName, chip};
    if (memoryGB > 0)
        parts << u"%1 GB RAM"_s.arg(memoryGB);
    // Where one chip does both jobs, it is named once.
    if (gpu != chip)
        parts << gpu;
    if (!osVersion.isEmpty())
        parts << Platform::current().hostLoad->systemName() + u' ' + osVersion;
    // Comes last, so that no unknown part leaves a doubled separator. Model "M", chip and GPU "C",
    // 16 GB and no system version give "M · C · 16 GB RAM".
    parts.removeAll(QString());
    return parts.join(u" · ");
}

// Takes all or nothing: if the read fails, there is no snapshot, and `current` captures a new one.
// The keys must match those in `toJson`.
std::optional<Snapshot> Snapshot::fromJson(const QJsonObject &object)
{
    Snapshot read;
    const bool isWhole = Json::read(object, "modelName"_L1, read.modelName, "modelIdentifier"_L1, read.modelIdentifier,
                                    "chip"_L1, read.chip, "cpuCores"_L1, read.cpuCores, "memoryGB"_L1, read.memoryGB,
                                    "gpu"_L1, read.gpu, "osVersion"_L1, read.osVersion, "arch"_L1, read.arch);
    return isWhole ? std::optional(read) : std::nullopt;
}

QJsonObject Snapshot::toJson() const
{
    return {{"modelName"_L1, modelName}, {"modelIdentifier"_L1, modelIdentifier},
            {"chip"_L1, chip},           {"cpuCores"_L1, cpuCores},
            {"memoryGB"_L1, memoryGB},   {"gpu"_L1, gpu},
            {"osVersion"_L1, osVersion}, {"arch"_L1, arch}};
}

std::optional<Snapshot> HostHardwareProfile::lastKnown()
{
    return Json::as<Snapshot>(Json::parse(BrillhavenSettings::liveStore().bytes(profileKey).value_or(QByteArray())));
}

Snapshot HostHardwareProfile::current(Force force)
{
    static std::mutex guard;
    // Held over the check, the capture and the storing. Of two calls at once the second waits, and
    // can then use what the first has stored.
    const std::scoped_lock lock(guard);
    // The local date, so a snapshot expires at the user's midnight and not after 24 hours.
    const QString today = Platform::current().clock->now().toLocalTime().date().toString(Qt::ISODate);
    if (const auto known = lastKnown(); known && force == Force::No && profileDay() == today)
        return *known;
    const Snapshot snapshot = capture();
    // The snapshot is stored before its day. If the program ends between the two, the old day
    // remains and the next call captures again; the other way round, an old snapshot would pass
    // for today's.
    BrillhavenSettings::persist(Json::text(snapshot.toJson()), profileKey);
    profileDay.set(today);
    return snapshot;
}

QString HostHardwareProfile::liveLoadLine()
{
    SystemResourceMonitor &monitor = SystemResourceMonitor::shared();
    // Comes before the values are read. 23.4 percent, 12.34 of 32 GB used, 19.66 free and 410 on
    // the disk give "CPU ~23% · RAM 12.3 / 32 GB used (≈19.7 free) · disk free 410 GB".
    monitor.sampleNow(Force::No);
    return QString::asprintf("CPU ~%.0f%% · RAM %.1f / %.0f GB used (≈%.1f free) · disk free %.0f GB",
                             monitor.cpuPercent(), monitor.memoryUsedGB(), monitor.memoryTotalGB(),
                             monitor.memoryFreeGB(), monitor.diskFreeGB());
}

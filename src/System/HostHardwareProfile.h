#pragma once

#include "Platform/Force.h"

#include <QJsonObject>

#include <optional>

/// What machine this is, for the assistant.
namespace HostHardwareProfile {

/// Any text may be empty.
struct Snapshot
{
    QString modelName;
    QString modelIdentifier;
    QString chip;
    QString cpuCores;
    int memoryGB = 0;
    QString gpu;
    QString osVersion;
    QString arch;

    QString markdown() const;
    QString oneLiner() const;

    bool operator==(const Snapshot &) const = default;
    static std::optional<Snapshot> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

/// Looked up once a day, unless forced. That reads files: not for the main thread.
Snapshot current(Force force = Force::No);
/// The latest snapshot, of whatever day; none if there never was one. Does not look at the machine.
std::optional<Snapshot> lastKnown();
/// How busy the machine is now. Main thread only.
QString liveLoadLine();

} // namespace HostHardwareProfile

#pragma once

#include "Platform/Force.h"

#include <QDateTime>
#include <QJsonObject>

#include <optional>

/// Tells the assistant what machine it runs on.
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
    QString gpuCores;
    QString osVersion;
    QString arch;
    QDateTime capturedAt;

    QString markdown() const;
    QString oneLiner() const;

    bool operator==(const Snapshot &) const = default;
    static std::optional<Snapshot> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

/// Captured once a day, unless forced. That reads files: not for the main thread.
Snapshot current(Force force = Force::No);
/// Of whatever day, from memory; none before the first capture.
std::optional<Snapshot> lastKnown();
/// Main thread only.
QString liveLoadLine();

} // namespace HostHardwareProfile

#pragma once

#include "Agent/Approval/IslandConfirm.h"

#include <optional>

/// What the assistant has just been doing, in lines for the Brain pane. What is absent is empty.
struct BrainInspectorSnapshot
{
    Q_GADGET
    FIELD(QString, lastSuppressed)
    FIELD(QString, lastVerify)
    FIELD(QStringList, lastTools)
    FIELD(QStringList, worldDeltas)
    FIELD(QString, voiceThreadTitle)
    FIELD(QString, voiceThreadKind)
    FIELD(int, voiceUserTurns)
    FIELD(QString, handoffNote)
    FIELD(QStringList, backgroundJobs)
    FIELD(QStringList, schedules)
    FIELD(QString, confirmLine)

    bool operator==(const BrainInspectorSnapshot &) const = default;

    static BrainInspectorSnapshot capture(const QStringList &lastTools, const std::optional<IslandConfirm> &confirm,
                                          const QDateTime &now);
};

/*
 * A plain value for one feed entry; each gets a fresh id that equality compares too, so entries
 * with equal words still differ.
 */
#pragma once

#include <QDateTime>
#include <QUuid>

#include <optional>

/// One entry of the activity feed.
struct ActivityLine
{
    enum class ActivityKind { Lifecycle, Tool, Assistant, Voice, Error };

    QUuid id = QUuid::createUuid();
    ActivityKind kind = ActivityKind::Lifecycle;
    QString title;
    std::optional<QString> detail;
    QDateTime at;

    bool operator==(const ActivityLine &) const = default;
};

using ActivityKind = ActivityLine::ActivityKind;

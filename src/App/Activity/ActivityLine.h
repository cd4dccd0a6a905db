#pragma once

#include "Platform/Field.h"

#include <QDateTime>
#include <QUuid>

/// One entry of the activity feed.
struct ActivityLine
{
    Q_GADGET

public:
    enum class ActivityKind { Lifecycle, Tool, Assistant, Voice, Error };
    Q_ENUM(ActivityKind)

    QUuid id = QUuid::createUuid();
    FIELD(ActivityKind, kind)
    FIELD(QString, title)
    OPTIONAL_FIELD(QString, detail)
    FIELD(QDateTime, at)

    bool operator==(const ActivityLine &) const = default;
};

using ActivityKind = ActivityLine::ActivityKind;

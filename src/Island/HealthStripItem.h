#pragma once

#include "Platform/Field.h"

/// A problem that the island shows, and the one thing the user can do about it.
struct HealthStripItem
{
    Q_GADGET

public:
    enum class Severity { Warn, Danger, Info };
    Q_ENUM(Severity)
    enum class HealthStripAction {
        OpenMicrophone,
        DownloadLatest,
        StartGateway,
        None,
    };
    Q_ENUM(HealthStripAction)

    FIELD(QString, id)
    FIELD(QString, title)
    FIELD(QString, detail)
    FIELD(Severity, severity)
    OPTIONAL_FIELD(QString, actionLabel)
    FIELD(HealthStripAction, action, HealthStripAction::None)

    bool operator==(const HealthStripItem &) const = default;
};

using HealthStripAction = HealthStripItem::HealthStripAction;

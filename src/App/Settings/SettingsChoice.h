#pragma once

#include "Platform/Field.h"

/// A row of a `SettingsChoiceList` or `SettingsPicker`. For a setting's enumeration, `id` is the raw value.
struct SettingsChoice
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, title)
    FIELD(QString, detail)
};

/// One of the `SettingsModeCards`.
struct SettingsModeItem
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, title)
    FIELD(QString, detail)
    FIELD(QString, badge)
};

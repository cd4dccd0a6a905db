#pragma once

#include "Settings/BrainChoice.h"
#include "Settings/SettingsChoices.h"

/// Which brain answers at one moment, and which did before.
struct BrainSwitchState
{
    BrillhavenSettings::LLMProvider provider{};
    QString selectedModel;
    QString answeringModel;
    std::optional<QString> turboModel; ///< answers in Super Fast mode
    QList<BrainChoice> recents;

    bool operator==(const BrainSwitchState &) const = default;
};

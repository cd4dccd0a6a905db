#pragma once

#include "Settings/BrainChoice.h"
#include "Settings/SettingsChoices.h"

/// Which brain answers at one moment, and which did before.
struct BrainSwitchState
{
    BrillhavenSettings::LLMProvider provider{};
    QString selectedModel;
    QString answeringModel;
    QList<BrainChoice> recents;
};

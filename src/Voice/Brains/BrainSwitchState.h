#pragma once

#include "App/Settings/SettingsChoices.h"
#include "Voice/Brains/BrainChoice.h"

/// Which brain answers at one moment, and which did before.
struct BrainSwitchState
{
    BrillhavenSettings::LLMProvider provider{};
    QString selectedModel;
    QString answeringModel;
    QList<BrainChoice> recents;
};

#pragma once

#include "Settings/BrillhavenSettings.h"

namespace BrillhavenSettings {

/// Replaces retired models first. Its default is another one for whoever is signed in to ChatGPT.
struct CloudModelSetting : TextSetting
{
    QString operator()() const;
};

inline constexpr CloudModelSetting llmCloudModel{u"brillhaven.llmCloudModel", u"gpt-4o-mini"};

} // namespace BrillhavenSettings

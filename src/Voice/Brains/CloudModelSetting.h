#pragma once

#include "Settings/BrillhavenSettings.h"

namespace BrillhavenSettings {

/// Reading it replaces retired models first. Its default differs for users who are signed in to ChatGPT.
struct CloudModelSetting : TextSetting
{
    QString operator()() const;
};

inline constexpr CloudModelSetting llmCloudModel{u"brillhaven.llmCloudModel", u"gpt-4o-mini"};

} // namespace BrillhavenSettings

#pragma once

#include "Settings/BrillhavenSettings.h"

// As the user wrote them: whoever reads one trims it, and takes the template's for an empty one.
namespace BrillhavenSettings {

inline constexpr TextSetting soulName{u"brillhaven.soulName"};
inline constexpr TextSetting soulTemplateId{u"brillhaven.soulTemplateId", u"vessa_crush"};
inline constexpr TextSetting soulPersona{u"brillhaven.soulPersona"};
inline constexpr TextSetting soulTTSStyle{u"brillhaven.soulTTSStyle"};
inline constexpr TextSetting soulTagline{u"brillhaven.soulTagline"};
inline constexpr TextSetting soulRivuderoExtras{u"brillhaven.soulRivuderoExtras"};
inline constexpr TruthSetting soulSte100Enabled{u"brillhaven.soulSte100Enabled", false};

} // namespace BrillhavenSettings

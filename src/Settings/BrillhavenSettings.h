#pragma once

#include "Platform/Facilities/Preferences.h"
#include "Settings/Setting.h"

/// What the user has chosen, and what the program remembers from one run to the next. Nothing is cached and nobody is
/// told of a change: read a setting whenever you need it.
namespace BrillhavenSettings {

inline constexpr TruthSetting settingsAdvanced{u"brillhaven.settingsAdvanced", false};

/// The store of all settings.
PreferenceStore &liveStore();
/// Stores the value as it is; none removes the key.
void persist(std::optional<PreferenceValue> value, QStringView key);

} // namespace BrillhavenSettings

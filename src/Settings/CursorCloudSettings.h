/*
 * Holds one address, which falls back to its default while empty.
 */
#pragma once

#include "Settings/Setting.h"

namespace BrillhavenSettings {

inline constexpr TextSetting cursorCloudBaseURL{u"brillhaven.cursorCloudBaseURL", u"https://api.cursor.com"};

} // namespace BrillhavenSettings

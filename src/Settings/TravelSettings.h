#pragma once

#include "Settings/Setting.h"

/// The fare sites. No page shows these.
namespace BrillhavenSettings {

inline constexpr TextSetting kayakOrigin{u"brillhaven.kayakOrigin", u"https://www.kayak.com"};
inline constexpr TextSetting momondoOrigin{u"brillhaven.momondoOrigin", u"https://www.momondo.com"};
inline constexpr TextSetting googleOrigin{u"brillhaven.googleOrigin", u"https://www.google.com"};

} // namespace BrillhavenSettings

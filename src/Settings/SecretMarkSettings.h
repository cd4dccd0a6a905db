#pragma once

#include "Settings/RecordSetting.h"
#include "Settings/Setting.h"

namespace BrillhavenSettings {

inline constexpr TextSetting secretMarkSalt{u"brillhaven.secretMarkSalt"};
/// Each as "DB_PW 9 [redacted-3f2a9c]": the word before a secret, its length and its mark.
inline constexpr RecordSetting<QStringList> learnedSecrets{u"brillhaven.learnedSecrets"};

} // namespace BrillhavenSettings

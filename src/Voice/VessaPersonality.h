#pragma once

#include <QString>

/// The assistant's persona, as the settings hold it.
namespace VessaPersonality {

inline constexpr QLatin1StringView defaultName("Ilvane"); ///< that of every template

/// The name to show, speak and prompt with; never empty.
QString currentName();

/// Settings that still carry the persona's former name get the present one.
void repairLegacyVessaIdentityIfNeeded();

} // namespace VessaPersonality

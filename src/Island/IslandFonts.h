#pragma once

#include <QString>

/// The families that the island is set in, for those who draw text and those who only measure it.
namespace IslandFonts {

inline constexpr QLatin1StringView text("Inter");
inline constexpr QLatin1StringView monospaced("JetBrains Mono");

} // namespace IslandFonts

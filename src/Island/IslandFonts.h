#pragma once

#include <QString>

/// The font families of the island's texts.
namespace IslandFonts {

inline constexpr QLatin1StringView text("Inter");
inline constexpr QLatin1StringView monospaced("JetBrains Mono");

} // namespace IslandFonts

#pragma once

namespace CompactNotchLayout {

/// The collapsed island has a left wing only, so it sits left of the panel's centre line.
inline constexpr double offsetX = -22;

} // namespace CompactNotchLayout

#pragma once

namespace PanelFrameMotion {

enum class Timing { EaseInOut, EaseOut };

/// How much of the way is done after that share of the time. Both run from 0 to 1.
double unitProgress(double linear, Timing timing);

} // namespace PanelFrameMotion

#pragma once

namespace ScreenPower {

/// All screens are dark, to save power. There is no signal for a change, but asking is cheap.
bool isOff();

} // namespace ScreenPower

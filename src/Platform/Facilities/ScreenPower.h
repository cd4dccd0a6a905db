#pragma once

namespace ScreenPower {

/// All screens are dark, to save power. Cheap, but nobody tells when that changes.
bool isOff();

} // namespace ScreenPower

#pragma once

namespace TouchPad {

/// The content follows the fingers, so scroll events point the other way than a wheel's. Asks the desktop each time.
bool scrollsNaturally();

} // namespace TouchPad

#pragma once

#include "Desktop/MacActionResult.h"

/// What the desktop looks like after an action.
namespace MacActionVerifier {

/// Every terminal program that comes with a desktop has the first identifier.
inline constexpr QStringView terminalBundles[] = {u"com.apple.Terminal", u"com.googlecode.iterm2"};

/// "frontmostBundle", "frontmostName" and "axTrusted". It looks at the disk.
MacActionResult::Evidence snapshot();

} // namespace MacActionVerifier

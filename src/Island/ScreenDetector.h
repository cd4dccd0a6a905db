#pragma once

#include "Platform/Facilities/Screens.h"

namespace ScreenDetector {

bool hasNotch(const Screen &screen);

/// The island's screen: the first with a camera housing, else the main one, else one of no size.
Screen preferredScreen(const Screens &screens);

/// "0.0,0.0,1512.0x982.0"
QString signature(const Screen &screen);

} // namespace ScreenDetector

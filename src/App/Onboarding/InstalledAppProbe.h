#pragma once

#include "App/Onboarding/OnboardingNeighbor.h"

namespace InstalledAppProbe {

/// The known programs that run or are installed. Not for the main thread.
QList<OnboardingNeighbor> scan();

} // namespace InstalledAppProbe

#include "App/Companion/Hud/CompanionHudController.h"

// Stand-in: nothing looks for the window beneath the head yet, so `underlayContext` stays empty.

void CompanionHudController::refreshUnderlayContext(Force) {}

void CompanionHudController::refreshUnderlayContextThrottled(Clock::Duration) {}

void CompanionHudController::scheduleUnderlayResample() {}

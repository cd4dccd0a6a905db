#pragma once

#include "Desktop/MacActionResult.h"

/// What came of handing work to an agent.
struct OrderResult
{
    MacActionResult action;
    QString narration = {}; ///< what a brain is to make of it
    QString problem = {}; ///< for the user, unless it was sent
    QString lastWord = {}; ///< for the user, if it was: the brain need add nothing
};

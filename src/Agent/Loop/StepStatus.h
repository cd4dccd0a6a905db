#pragma once

#include "Voice/Brains/OrchestratorBrainScope.h"

namespace RivuderoToolLoop {

/// The status line while the brain is asked: "Luna… (step 2)".
QString stepStatus(int round, const OrchestratorBrainScope::Snapshot &brain);

} // namespace RivuderoToolLoop

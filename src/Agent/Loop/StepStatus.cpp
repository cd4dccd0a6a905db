#include "Agent/Loop/StepStatus.h"

#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/HudBrainPolicy.h"

using namespace Qt::StringLiterals;

static QString whoThinks(const OrchestratorBrainScope::Snapshot &brain)
{
    const BrainService service = BrainService::of(brain);
    return service.thinking ? service.thinking(brain.model)
                            : u"%1 %2"_s.arg(service.badge, HudBrainPolicy::shortModelName(brain.model));
}

QString RivuderoToolLoop::stepStatus(int round, const OrchestratorBrainScope::Snapshot &brain)
{
    return u"%1… (step %2)"_s.arg(whoThinks(brain), QString::number(round));
}

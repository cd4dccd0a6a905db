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
    QString thinks = whoThinks(brain);
    if (thinks.endsWith(u'…')) // a long name that was cut
        thinks.chop(1);
    return u"%1… (step %2)"_s.arg(thinks, QString::number(round));
}

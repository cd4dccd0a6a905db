/*
 * Asks the chosen brain, the sidecar and the OpenAI sign-in how they are, and puts the answers
 * into the published state. A probe is repeated until the brain it asked is still the chosen one.
 * Both tasks of the class take their stop token before the first wait and look at it before they
 * write anything, because the object may not be touched once a stop is requested.
 */
#include "App/BrainState.h"

#include "Agent/AgentBridge.h"
#include "App/AppState.h"
#include "App/DelegationState.h"
#include "App/TalkState.h"
#include "Platform/Platform.h"
#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/Credentials/APIKeyStore.h"

#include <QCoroFuture>
#include <QtConcurrentRun>

using ChatCompletionsClient::Brain;
using ChatCompletionsClient::Health;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

using SidecarHealth = std::optional<AgentBridge::HealthSnapshot>;

// What a probe has found. It is empty after a stop, so the caller looks at its token before using
// it.
struct Probed
{
    Health health;
    QString chosenModel;
};

/// If the user switches meanwhile, the new brain is probed: nobody wants to know about the old one.
QCoro::Task<Probed> probeChosenBrain(std::stop_token stop)
{
    // Not on the main thread: the default of the cloud model depends on the file of a sign-in.
    Brain brain = co_await QtConcurrent::run(Brain::fromSettings);
    while (!stop.stop_requested()) {
        const Health health = co_await ChatCompletionsClient::probe(stop, brain);
        if (stop.stop_requested())
            break;
        const Brain chosen = co_await QtConcurrent::run(Brain::fromSettings);
        // `exchange` gives the brain just probed and keeps the new choice for the next round. If A
        // was probed and B chosen meanwhile, they differ and B is probed next; if B is still
        // chosen after that, its health is returned.
        if (std::exchange(brain, chosen) == chosen)
            co_return Probed{health, chosen.model()};
    }
    co_return Probed();
}

void showSidecarHealth(DelegationState &delegation, const SidecarHealth &sidecar)
{
    const auto health = sidecar.value_or(AgentBridge::HealthSnapshot());
    delegation.setAgentHealthy(health.ok);
    delegation.setAgentToolNames(health.tools);
    delegation.setAgentPiAvailable(health.piAvailable);
    delegation.setAgentVaviruAvailable(health.vaviruAvailable);
    // A sidecar that does not answer keeps its last known versions. One that answers without a
    // version has it emptied.
    if (sidecar) {
        delegation.setAgentPiVersion(health.piVersion.value_or(QString()));
        delegation.setAgentVaviruVersion(health.vaviruVersion.value_or(QString()));
    }
}

} // namespace

void BrainState::applyLLMHealth(const Health &health, const QString &chosenModel)
{
    // Read before it is overwritten, so that an activity is noted only when the state flips and
    // not at each probe.
    const bool wasHealthy = llmHealthy();
    setLlmHealthy(health.online);
    setLlmIsLocal(health.isLocal);
    setLlmModelSlug(health.model.isEmpty() ? chosenModel : health.model);
    setLlmFooterLabel(health.footerLabel);
    setLlmStatusDetail(health.detail);
    if (llmSelectedModel() != chosenModel)
        setLlmSelectedModel(chosenModel);
    if (health.online != wasHealthy)
        noteActivity(health.online ? u"LLM online"_s : u"LLM offline"_s, health.detail);
}

QCoro::Task<> BrainState::probeBrain()
{
    const std::stop_token stop = m_life.get_token();
    const Probed probed = co_await probeChosenBrain(stop);
    if (!stop.stop_requested())
        applyLLMHealth(probed.health, probed.chosenModel);
}

QCoro::Task<> BrainState::refreshHealth()
{
    const std::stop_token stop = m_life.get_token();
    // A QCoro task starts as soon as it is called, so the probe already runs while the sidecar and
    // the sign-in are asked. Its result is collected further down.
    auto probe = probeChosenBrain(stop);

    DelegationState &delegation = *m_app.delegation();
    SidecarHealth sidecar = co_await delegation.agent->healthSnapshot();
    // There is one more try after 250 ms, but only if no snapshot came at all. A snapshot that
    // reports trouble is taken as it is.
    if (!sidecar && !stop.stop_requested()) {
        co_await Platform::current().clock->sleep(250ms, stop);
        if (!stop.stop_requested())
            sidecar = co_await delegation.agent->healthSnapshot();
    }
    if (stop.stop_requested())
        co_return;
    const bool isSidecarHealthy = sidecar && sidecar->ok;
    // Has to be compared before the next call overwrites the old value.
    const bool hasSidecarChanged = isSidecarHealthy != delegation.agentHealthy();
    showSidecarHealth(delegation, sidecar);

    const auto authStatus = co_await QtConcurrent::run(APIKeyStore::authStatus);
    if (stop.stop_requested())
        co_return;
    showOpenAIAuthStatus(authStatus);

    const Probed probed = co_await probe;
    if (stop.stop_requested())
        co_return;
    applyLLMHealth(probed.health, probed.chosenModel);

    // The first check that runs to its end lifts Offline, whatever it has found.
    if (m_app.talk()->status() == AgentStatus::Offline) {
        m_app.talk()->setStatus(AgentStatus::Idle);
        showStatus({});
    }
    if (hasSidecarChanged)
        noteActivity(isSidecarHealthy ? u"Grok sidecar online"_s : u"Grok sidecar offline"_s);
}

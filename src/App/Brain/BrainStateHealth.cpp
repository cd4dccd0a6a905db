/*
 * Finds out whether the chosen brain answers, and publishes the result. A probe reads the brain
 * from the settings on another thread, asks its server, and then makes sure that the user hasn't
 * chosen another one in the meantime. Probes share m_probe, so a newer one makes the older drop
 * its result. The full check adds the agent sidecar and the OpenAI key, which depend on m_life and
 * not on the probe's token.
 */
#include "App/Brain/BrainState.h"

#include "Agent/Sidecar/AgentBridge.h"
#include "App/AppState.h"
#include "App/Brain/KeyStores.h"
#include "App/Delegation/DelegationState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Voice/Brains/ChatCompletionsClient.h"

using ChatCompletionsClient::Brain;
using ChatCompletionsClient::Health;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Probed
{
    Brain brain;
    Health health = {};
};

/// Not on the main thread: the default of the cloud model depends on the file of a sign-in.
auto readChosenBrain()
{
    return Background::ResultOf(Brain::fromSettings);
}

// Both values are read in one trip to the other thread, which spares refreshHealth() a second one.
auto readKeyStatusAndChosenBrain()
{
    return std::pair(KeyStores::openAI().status(), Brain::fromSettings());
}

QCoro::Task<Probed> probeChosenBrain(std::stop_token stop)
{
    Probed probed{co_await readChosenBrain()};
    // If stopped here, the health keeps its default values, so a caller must ask the token before
    // using it.
    if (!stop.stop_requested())
        probed.health = co_await ChatCompletionsClient::probe(stop, probed.brain);
    co_return probed;
}

/// If the user has chosen another brain since the probe began, that one is probed instead.
QCoro::Task<Probed> upToDate(Probed probed, std::stop_token stop)
{
    // Ends when the settings still hold the brain that was probed. If the user goes from A to B
    // during the probe of A, B is probed, and the settings are read once more.
    while (!stop.stop_requested()) {
        const Brain chosen = co_await readChosenBrain();
        if (chosen == probed.brain || stop.stop_requested())
            break;
        probed = co_await probeChosenBrain(stop);
    }
    co_return probed;
}

} // namespace

void BrainState::applyLLMHealth(const Health &health, const QString &chosenModel)
{
    const bool wasHealthy = llmHealthy();
    setLlmHealthy(health.online);
    setLlmUntested(health.isUntested);
    setLlmIsLocal(health.isLocal);
    // The server's own name for the model wins on display. If "a" is chosen and the server reports
    // "b", the slug becomes "b" while the selected model stays "a".
    setLlmModelSlug(health.model.isEmpty() ? chosenModel : health.model);
    setLlmFooterLabel(health.footerLabel);
    setLlmStatusDetail(health.detail);
    if (llmSelectedModel() != chosenModel)
        setLlmSelectedModel(chosenModel);
    // Only a change is noted; otherwise each periodic check would add a line to the activity list.
    if (health.online != wasHealthy)
        noteActivity(health.online ? u"LLM online"_s : u"LLM offline"_s, health.detail);
}

QCoro::Task<> BrainState::probeBrain()
{
    // Stops the probe before this one. That one may still finish its wait, but no longer applies
    // what it found.
    const std::stop_token stop = m_probe.renew();
    Probed probed = co_await probeChosenBrain(stop);
    probed = co_await upToDate(probed, stop);
    if (!stop.stop_requested())
        applyLLMHealth(probed.health, probed.brain.model);
}

QCoro::Task<> BrainState::refreshHealth()
{
    const std::stop_token stop = m_life.token();
    const std::stop_token probeStop = m_probe.renew();
    // The task starts running at once, so the probe goes on while the sidecar is asked below.
    auto probe = probeChosenBrain(probeStop);

    DelegationState &delegation = *m_app.delegation();
    std::optional<AgentBridge::HealthSnapshot> sidecar = co_await delegation.agent->healthSnapshot();
    // Only a missing snapshot is worth a second try after 250 ms. One that arrives with ok unset
    // counts as an answer.
    if (!sidecar && !stop.stop_requested()) {
        co_await Platform::current().clock->sleep(250ms, stop);
        if (!stop.stop_requested())
            sidecar = co_await delegation.agent->healthSnapshot();
    }
    if (stop.stop_requested())
        co_return;
    const bool isSidecarHealthy = sidecar && sidecar->ok;
    const bool hasSidecarChanged = isSidecarHealthy != delegation.agentHealthy();
    delegation.setAgentHealthy(isSidecarHealthy);

    // This runs all day. Mostly the probe has ended by now, so that one look on another thread serves the key's status and
    // the question whether the probed brain is still the chosen one.
    const bool hasProbeEnded = probe.isReady();
    const auto [authStatus, chosen] = co_await Background::ResultOf(readKeyStatusAndChosenBrain);
    if (stop.stop_requested())
        co_return;
    m_openAIKey->show(authStatus);

    Probed probed = co_await probe;
    // A probe that was still running when the settings were read may have been overtaken by a
    // later choice, so that reading proves nothing and they are read again.
    if (!hasProbeEnded || chosen != probed.brain)
        probed = co_await upToDate(probed, probeStop);
    if (stop.stop_requested())
        co_return;
    // A newer probe may have taken over while this object lives on. Then only the brain's result
    // is dropped; the sidecar and key results stand.
    if (!probeStop.stop_requested())
        applyLLMHealth(probed.health, probed.brain.model);

    // Offline ends after any completed check, whatever the brain's health is.
    if (m_app.talk()->status() == AgentStatus::Offline) {
        m_app.talk()->setStatus(AgentStatus::Idle);
        showStatus({});
    }
    if (hasSidecarChanged)
        noteActivity(isSidecarHealthy ? u"Grok sidecar online"_s : u"Grok sidecar offline"_s);
}

QCoro::Task<> BrainState::checkBrain(Validation validation)
{
    const std::stop_token stop = m_life.token();
    co_await refreshHealth();
    if (!stop.stop_requested() && validation == Validation::Loud)
        showStatus(llmStatusDetail());
}

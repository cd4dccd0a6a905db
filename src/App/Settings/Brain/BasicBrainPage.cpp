/*
 * Serves the top of the brain tab: the mode, a silent check, and the offer to move to another
 * model server on this machine. The offer and its acceptance both go through `serverInPlaceOf`, so
 * they follow the same rule. That rule depends on the known runtimes, which is why the constructor
 * follows them in addition to what `BrainPage` follows.
 */
#include "App/Settings/Brain/BasicBrainPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Platform/KeyFocus.h"
#include "Sessions/Hosts/CursorCloudKeyStore.h"
#include "Settings/BrainSettings.h"
#include "Settings/IslandSettings.h"
#include "System/LocalStackService.h"

using namespace Qt::StringLiterals;

static std::optional<RuntimeStatus> serverInPlaceOf(const BrainState &brain)
{
    using namespace BrillhavenSettings;
    // Good health alone does not end the search: if the healthy server is on another machine, one
    // found here is still offered.
    const bool answersHere = brain.llmHealthy() && isOwnMachine(llmLocalBaseURL());
    if (llmProvider() != LLMProvider::Local || answersHere)
        return std::nullopt;
    // llama-server comes last, since many other programs use its port.
    const QList<RuntimeStatus> &runtimes = LocalStackService::shared().runtimes();
    for (const RuntimeKind kind : {RuntimeKind::Ollama, RuntimeKind::LMStudio, RuntimeKind::LlamaServer}) {
        const auto found = std::ranges::find(runtimes, kind, &RuntimeStatus::kind);
        // A runtime at the address already set is passed over, as moving to it would change
        // nothing. If Ollama is offline and LM Studio is online at another address, LM Studio is
        // returned.
        if (found != runtimes.end() && found->online && found->endpoint != llmLocalBaseURL())
            return *found;
    }
    return std::nullopt;
}

BasicBrainPage::BasicBrainPage(AppState &app) : BrainPage(app)
{
    follow(&LocalStackService::shared(), &LocalStackService::runtimesChanged);
}

QList<SettingsChoice> BasicBrainPage::modes() const
{
    return {{u"smart"_s, u"Super Smart"_s, u"Default. Tools + deep help."_s},
            {u"fast"_s, u"Super Fast"_s, u"Shorter, snappier replies."_s}};
}

bool BasicBrainPage::asksOpenAI() const
{
    return BrillhavenSettings::llmProvider() == BrillhavenSettings::LLMProvider::OpenAI;
}

QString BasicBrainPage::quennetCaption() const
{
    const QString host = QUrl(BrillhavenSettings::quennetBaseURL()).host();
    // An address without a host gives no caption.
    return host.isEmpty() ? QString() : u"Keyring + ~/.brillhaven/quennet.env · POST %1/v1/keystep"_s.arg(host);
}

QString BasicBrainPage::otherServer() const
{
    const auto server = serverInPlaceOf(*m_app.brain());
    return server ? u"%1 is online at %2"_s.arg(Cases::label(server->kind), server->endpoint) : QString();
}

void BasicBrainPage::useOtherServer()
{
    // Searched anew, since the runtimes may have changed after the offer was shown. If none is
    // left, the address stays as it is.
    const auto server = serverInPlaceOf(*m_app.brain());
    if (!server)
        return;
    BrillhavenSettings::llmLocalBaseURL.set(server->endpoint);
    announceChange();
    m_app.brain()->scanLocalModels();
}

void BasicBrainPage::check()
{
    m_app.brain()->checkBrain(BrainState::Validation::Silent);
}

void BasicBrainPage::selectMode(const QString &id)
{
    storeMode(id);
}

void BasicBrainPage::openCursorDashboard()
{
    const QUrl address = CursorCloudKeyStore::dashboardURL();
    // Only a failure is reported.
    if (!KeyFocus::shared().open(address))
        report(u"Could not open "_s + address.toString());
}

#include "moc_BasicBrainPage.cpp"

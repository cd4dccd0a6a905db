/*
 * Sets up the brain's state and ties it to its sources: the key fields, the local server, the
 * keyring and the list of refused keys. The constructor fills what is shown from the settings and
 * connects the signals; most of these end in a new probe, whose result then replaces the first
 * values. The remaining methods are small steps that the other parts of the class share.
 */
#include "App/Brain/BrainState.h"

#include "Agent/Loop/RivuderoToolLoop.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Brain/KeyStores.h"
#include "Platform/Platform.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/RefusedKeys.h"

using namespace Qt::StringLiterals;

// The selected model copies the slug, so the slug must stay declared before it: members are
// initialized in the order of their declaration.
BrainState::BrainState(AppState &app)
    : m_llmModelSlug(modelOfChosenProvider()),
      m_llmSelectedModel(m_llmModelSlug),
      m_brainRecents(BrillhavenSettings::brainRecents()),
      m_app(app),
      m_openAIKey(new KeyField(KeyStores::openAI(), u"Checking…"_s, this)),
      m_nimKey(new KeyField(KeyStores::nim(), {}, this)),
      m_quennetKey(new KeyField(KeyStores::quennet(), {}, this)),
      m_cursorCloudKey(new KeyField(KeyStores::cursorCloud(), {}, this))
{
    m_quennetKey->refreshNow();
    m_cursorCloudKey->refreshNow();
    followKeyFields();
    // A service without a key file gets no field, and serviceKey() returns null for it.
    for (const LLMProvider provider : BrainService::offered()) {
        if (BrainService::of(provider).keyFile)
            followServiceKey(provider);
    }
    followNimKey();
    followLocalServer();
    connect(&RefusedKeys::shared(), &RefusedKeys::changed, this, &BrainState::recheckHealth);

    // The keyring may open long after the first probe, which then asked the server without its key.
    connect(Platform::current().secrets.get(), &Secrets::ready, this, [this] {
        // Skipped if the field already knows of a key, since the refresh would replace its message
        // with the request to validate.
        if (!m_nimKey->hasKey() && !BrillhavenSettings::llmNimAPIKey().isEmpty())
            refreshNimKeyStatusFromStore();
        const LLMProvider provider = BrillhavenSettings::llmProvider();
        if (provider == LLMProvider::Local || provider == LLMProvider::Nim)
            probeBrain();
    });
}

QString BrainState::modelOfChosenProvider()
{
    return OrchestratorBrainScope::Snapshot::fromSettings().model;
}

void BrainState::readSettings()
{
    setLlmModelSlug(modelOfChosenProvider());
}

void BrainState::refreshOpenAIAuthStatus()
{
    m_openAIKey->refreshNow();
}

void BrainState::refreshBrainTurboModel()
{
    if (const auto model = RivuderoToolLoop::superFastCloudModelOverride(); model != llmTurboModel())
        setLlmTurboModel(model);
}

void BrainState::showStatus(const QString &line)
{
    m_app.activity()->setStatusMessage(line);
}

void BrainState::noteActivity(const QString &title, const std::optional<QString> &detail)
{
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, title, detail);
}

#include "moc_BrainState.cpp"

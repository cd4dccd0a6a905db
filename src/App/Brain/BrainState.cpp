#include "App/Brain/BrainState.h"

#include "Agent/Loop/RivuderoToolLoop.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Platform.h"
#include "Sessions/Hosts/CursorCloudKeyStore.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/OrchestratorBrainScope.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Credentials/QuennetKeyStore.h"

BrainState::BrainState(AppState &app)
    : m_llmModelSlug(modelOfChosenProvider()),
      m_llmSelectedModel(m_llmModelSlug),
      m_brainRecents(BrillhavenSettings::brainRecents()),
      m_quennetKeyLabel(QuennetKeyStore::displayLabel()),
      m_cursorCloudKeyLabel(CursorCloudKeyStore::displayLabel()),
      m_app(app)
{
    // The keyring may open long after the first probe, which then went without the server's key.
    connect(Platform::current().secrets.get(), &Secrets::ready, this, [this] {
        const LLMProvider provider = BrillhavenSettings::llmProvider();
        if (provider == LLMProvider::Local || provider == LLMProvider::Nim)
            probeBrain();
    });
}

BrainState::~BrainState()
{
    m_life.request_stop();
}

QString BrainState::modelOfChosenProvider()
{
    return OrchestratorBrainScope::Snapshot::fromSettings().model();
}

void BrainState::readSettings()
{
    setLlmModelSlug(modelOfChosenProvider());
}

void BrainState::refreshOpenAIAuthStatus()
{
    showOpenAIAuthStatus(APIKeyStore::authStatus());
}

void BrainState::showOpenAIAuthStatus(const APIKeyStore::AuthStatus &status)
{
    using enum APIKeyStore::AuthStatus::Kind;
    setOpenAIAuthOK(status.kind != None);
    setOpenAIAuthLabel(status.label);
    m_app.talk()->setRealtimeReady(status.kind == EnvironmentKey || status.kind == SavedKey);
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

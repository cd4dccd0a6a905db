#include "App/Brain/BrainState.h"

#include "App/AppState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Sessions/Hosts/CursorCloudAgentClient.h"
#include "Sessions/Hosts/CursorCloudKeyStore.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/Brains/NimModelCatalogPolicy.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Credentials/ClaudeCredentialStore.h"
#include "Voice/Credentials/QuennetKeyStore.h"

#include <QCoroFuture>
#include <QtConcurrentRun>

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

void BrainState::recheckClaudeAuth()
{
    if (claudeAuthBusy())
        return;
    setClaudeAuthBusy(true);
    Background::run(this, ClaudeCredentialStore::statusLabel, [this](const QString &label) {
        setClaudeAuthLabel(label);
        setClaudeAuthMessage(u"Credential detection only. Test verifies a real Messages response."_s);
        setClaudeAuthBusy(false);
        probeBrain();
    });
}

void BrainState::beginClaudeOAuthLogin()
{
    QCoro::connect(ClaudeCredentialStore::beginOAuthLogin(), this, [this](const QString &message) {
        setClaudeAuthMessage(message);
        showStatus(message);
    });
}

void BrainState::saveClaudeAPIKey()
{
    setClaudeAuthMessage(ClaudeCredentialStore::saveAPIKey(claudeKeyDraft()));
    setClaudeKeyDraft({});
    setClaudeAuthLabel(ClaudeCredentialStore::statusLabel());
}

void BrainState::testClaudeConnection()
{
    if (claudeAuthBusy())
        return;
    setClaudeAuthBusy(true);
    setClaudeAuthMessage(u"Testing Claude Messages…"_s);
    askClaude();
}

QCoro::Task<> BrainState::askClaude()
{
    const std::stop_token stop = m_life.get_token();
    ChatCompletionsClient::Request request{
        .messages = {QJsonObject{{u"role"_s, u"user"_s}, {u"content"_s, u"Reply with OK."_s}}},
        .temperature = 0.5,
        .maxTokens = 64,
        .timeout = 30s,
        .brain = ChatCompletionsClient::Brain::fromSettings()};
    request.brain.provider = LLMProvider::Claude;
    const QString model = request.brain.claudeModel;

    const auto reply = co_await ChatCompletionsClient::chatBody(request, stop);
    if (stop.stop_requested())
        co_return;
    setClaudeAuthMessage(reply ? u"Claude Messages responded · %1. This test uses model quota."_s.arg(model)
                               : reply.error().sentence);
    const bool isInUse = llmProvider() == LLMProvider::Claude && llmClaudeModel() == model;
    if (isInUse && reply) {
        co_await probeBrain();
        if (stop.stop_requested())
            co_return;
    } else if (isInUse) {
        setLlmHealthy(false);
        setLlmStatusDetail(claudeAuthMessage());
    }
    setClaudeAuthLabel(ClaudeCredentialStore::statusLabel());
    setClaudeAuthBusy(false);
}

void BrainState::followOpenAICredentials()
{
    refreshOpenAIAuthStatus();
    refreshBrainTurboModel();
}

void BrainState::reportOpenAIAction(const QString &title, const QString &message)
{
    setOpenAIAuthMessage(message);
    noteActivity(title, message);
    showStatus(message);
}

void BrainState::saveOpenAIAPIKeyFromDraft()
{
    const QString message = APIKeyStore::saveAPIKey(openAIKeyDraft());
    setOpenAIKeyDraft({});
    followOpenAICredentials();
    reportOpenAIAction(u"OpenAI API key"_s, message);
}

void BrainState::clearOpenAIAPIKey()
{
    setOpenAIKeyDraft({});
    if (!APIKeyStore::clearAPIKey()) {
        setOpenAIAuthMessage(u"Could not remove the OpenAI API key."_s);
        return;
    }
    setOpenAIAuthMessage(u"API key cleared. ChatGPT OAuth still used if signed in via Codex."_s);
    followOpenAICredentials();
    noteActivity(u"OpenAI API key cleared"_s);
}

void BrainState::beginOpenAIOAuthLogin()
{
    setOpenAIAuthBusy(true);
    QCoro::connect(APIKeyStore::beginOAuthLogin(), this, [this](const QString &message) {
        reportOpenAIAction(u"OpenAI OAuth"_s, message);
        Platform::current().clock->after(4s, this, [this] {
            followOpenAICredentials();
            setOpenAIAuthBusy(false);
        });
    });
}

void BrainState::recheckOpenAIOAuth()
{
    setOpenAIAuthBusy(true);
    const std::stop_token stop = m_life.get_token();
    QCoro::connect(APIKeyStore::oauthAccessToken(APIKeyStore::Refresh::Forced, stop), this,
                   [this, stop](const std::optional<QString> &) {
                       if (stop.stop_requested())
                           return;
                       followOpenAICredentials();
                       setOpenAIAuthMessage(openAIAuthOK()
                                                ? u"ChatGPT / Codex session found — "_s + openAIAuthLabel()
                                                : u"No ChatGPT login found. Run Sign in, or paste an API key."_s);
                       setOpenAIAuthBusy(false);
                       if (openAIAuthOK())
                           ChatCompletionsClient::warmConnection();
                   });
}

void BrainState::testOpenAIConnection()
{
    setOpenAIAuthBusy(true);
    setOpenAIAuthMessage(u"Testing OpenAI…"_s);
    APIKeyStore::clearOAuthCache();
    const std::stop_token stop = m_life.get_token();
    QCoro::connect(APIKeyStore::testConnection(stop), this, [this, stop](const QString &result) {
        if (stop.stop_requested())
            return;
        refreshOpenAIAuthStatus();
        setOpenAIAuthBusy(false);
        reportOpenAIAction(u"OpenAI test"_s, result);
    });
}

void BrainState::followQuennetKey(const QString &message)
{
    setQuennetKeyDraft({});
    setQuennetKeyMessage(message);
    setQuennetKeyLabel(QuennetKeyStore::displayLabel());
    m_app.sessions()->refreshContinueStack(m_app.sessions()->agentSessions());
}

void BrainState::saveQuennetAPIKeyFromDraft()
{
    followQuennetKey(QuennetKeyStore::saveAPIKey(quennetKeyDraft()));
    noteActivity(u"Quennet Dravo key"_s, quennetKeyMessage());
    showStatus(quennetKeyMessage());
}

void BrainState::clearQuennetAPIKey()
{
    if (!QuennetKeyStore::clearAPIKey()) {
        followQuennetKey(u"Could not remove the Quennet key."_s);
        return;
    }
    followQuennetKey(u"Quennet / Dravo key cleared — Continue uses recency."_s);
    noteActivity(u"Quennet Dravo key cleared"_s);
}

void BrainState::followCursorCloudKey(const QString &message)
{
    setCursorCloudKeyDraft({});
    setCursorCloudKeyMessage(message);
    setCursorCloudKeyLabel(CursorCloudKeyStore::displayLabel());
    CursorCloudAgentClient::discardAndRefresh();
}

void BrainState::saveCursorCloudAPIKeyFromDraft()
{
    followCursorCloudKey(CursorCloudKeyStore::saveAPIKey(cursorCloudKeyDraft()));
    noteActivity(u"Cursor cloud API key"_s, cursorCloudKeyMessage());
    showStatus(cursorCloudKeyMessage());
}

void BrainState::clearCursorCloudAPIKey()
{
    if (!CursorCloudKeyStore::clearAPIKey()) {
        followCursorCloudKey(u"Could not remove the Cursor API key."_s);
        return;
    }
    followCursorCloudKey(u"Cursor API key cleared — cloud agents stay off the island."_s);
    noteActivity(u"Cursor cloud API key cleared"_s);
}

QCoro::Task<> BrainState::refreshBrainCredentialsOnOpen()
{
    const std::stop_token stop = m_life.get_token();
    const QString claudeLabel = co_await QtConcurrent::run(ClaudeCredentialStore::statusLabel);
    if (stop.stop_requested())
        co_return;
    setClaudeAuthLabel(claudeLabel);
    refreshOpenAIAuthStatus();
    refreshNimKeyStatusFromStore();

    if (!llmNimAPIKey().isEmpty() || isNimLocalHost(llmNimBaseURL()) || llmProvider() == LLMProvider::Nim)
        co_await validateNimCredentials(Validation::Silent);
    if (!stop.stop_requested() && llmProvider() == LLMProvider::Local)
        co_await refreshLocalModelList();
    if (!stop.stop_requested())
        co_await probeBrain();
    if (!stop.stop_requested() && llmProvider() == LLMProvider::Nim
        && NimModelCatalogPolicy::isExcludedFromSelection(llmNimModel()))
        replaceBlockedNimModel();
}

#include "App/Brain/BrainState.h"

#include "App/AppState.h"
#include "App/Brain/KeyStores.h"
#include "App/Sessions/SessionsState.h"
#include "App/Presence/Presence.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Sessions/Hosts/CursorCloudAgentClient.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/Brains/NimModelCatalogPolicy.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Credentials/ClaudeCredentialStore.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

void BrainState::followKeyFields()
{
    const auto follow = [this](const KeyField *field, const QString &savedTitle, const QString &clearedTitle,
                               const auto &useKey) {
        connect(field, &KeyField::saveEnded, this, [=, this] {
            report(field, savedTitle);
            useKey();
        });
        connect(field, &KeyField::cleared, this, [=, this] {
            noteActivity(clearedTitle);
            useKey();
        });
    };
    // The probe lets the brain's chip follow at once, and not only with the next health check.
    follow(m_openAIKey, u"OpenAI API key"_s, u"OpenAI API key cleared"_s, [this] {
        if (llmProvider() == LLMProvider::OpenAI)
            probeBrain();
    });
    follow(m_quennetKey, u"Quennet Dravo key"_s, u"Quennet Dravo key cleared"_s,
           [this] { m_app.sessions()->refreshContinueStack(m_app.sessions()->agentSessions()); });
    follow(m_cursorCloudKey, u"Cursor cloud API key"_s, u"Cursor cloud API key cleared"_s,
           [] { CursorCloudAgentClient::shared().resetCache(); });

    connect(m_claudeKey, &KeyField::saveEnded, this, [this] {
        if (llmProvider() == LLMProvider::Claude)
            probeBrain(); // it also has the page read the switch anew, which a saved key turns on
    });
    connect(m_openAIKey, &KeyField::isOKChanged, this, [this] {
        m_app.presence()->setRealtimeReady(m_openAIKey->hasKey());
        refreshBrainTurboModel();
    });
}

void BrainState::report(const KeyField *field, const QString &title)
{
    noteActivity(title, field->message());
    showStatus(field->message());
}

void BrainState::recheckClaudeAuth()
{
    if (m_claudeKey->isBusy())
        return;
    m_claudeKey->setIsBusy(true);
    Background::run(this, KeyStores::claude().status, [this](const KeyField::Status &status) {
        m_claudeKey->show(status);
        m_claudeKey->setMessage(u"Credential detection only. Test verifies a real Messages response."_s);
        m_claudeKey->setIsBusy(false);
        probeBrain();
    });
}

void BrainState::beginClaudeOAuthLogin()
{
    QCoro::connect(ClaudeCredentialStore::beginOAuthLogin(), this, [this](const CredentialOutcome &outcome) {
        m_claudeKey->setMessage(sentenceOf(outcome));
        showStatus(m_claudeKey->message());
    });
}

void BrainState::testClaudeConnection()
{
    if (m_claudeKey->isBusy())
        return;
    m_claudeKey->setIsBusy(true);
    m_claudeKey->setMessage(u"Testing Claude Messages…"_s);
    askClaude();
}

QCoro::Task<> BrainState::askClaude()
{
    const std::stop_token stop = m_life.token();
    ChatCompletionsClient::Request request{.messages = {{.text = u"Reply with OK."_s}},
                                           .temperature = 0.5,
                                           .maxTokens = 64,
                                           .roomToThink = 0,
                                           .timeout = 30s,
                                           .brain = ChatCompletionsClient::Brain::fromSettings()};
    request.brain.provider = LLMProvider::Claude;
    const QString model = request.brain.claudeModel;

    const auto reply = co_await ChatCompletionsClient::chatBody(request, stop);
    if (stop.stop_requested())
        co_return;
    const bool hasAnswered = reply || reply.error().hasAnswered();
    m_claudeKey->setMessage(hasAnswered ? u"Claude Messages responded · %1. This test uses model quota."_s.arg(model)
                                        : reply.error().sentence);
    const bool isInUse = llmProvider() == LLMProvider::Claude && llmClaudeModel() == model;
    if (isInUse && hasAnswered) {
        co_await probeBrain();
        if (stop.stop_requested())
            co_return;
    } else if (isInUse) {
        m_probe.stop();
        setLlmHealthy(false);
        setLlmStatusDetail(m_claudeKey->message());
    }
    showStatus(m_claudeKey->message());
    m_claudeKey->refresh();
    m_claudeKey->setIsBusy(false);
}

void BrainState::beginOpenAIOAuthLogin()
{
    m_openAIKey->setIsBusy(true);
    QCoro::connect(APIKeyStore::beginOAuthLogin(), this, [this](const CredentialOutcome &outcome) {
        m_openAIKey->setMessage(sentenceOf(outcome));
        report(m_openAIKey, u"OpenAI OAuth"_s);
        Platform::current().clock->after(4s, this, [this] {
            m_openAIKey->refresh();
            m_openAIKey->setIsBusy(false);
        });
    });
}

void BrainState::recheckOpenAIOAuth()
{
    m_openAIKey->setIsBusy(true);
    recheckOpenAISignIn();
}

QCoro::Task<> BrainState::recheckOpenAISignIn()
{
    const std::stop_token stop = m_life.token();
    std::ignore = co_await APIKeyStore::oauthAccessToken(APIKeyStore::Refresh::Forced, stop);
    if (stop.stop_requested())
        co_return;
    const KeyField::Status status = co_await Background::ResultOf(KeyStores::openAI().status);
    if (stop.stop_requested())
        co_return;
    m_openAIKey->show(status);
    m_openAIKey->setMessage(status.isOK ? u"ChatGPT / Codex session found — "_s + status.label
                                        : u"No ChatGPT login found. Run Sign in, or paste an API key."_s);
    m_openAIKey->setIsBusy(false);
    if (status.isOK)
        ChatCompletionsClient::warmConnection();
}

void BrainState::testOpenAIConnection()
{
    m_openAIKey->setIsBusy(true);
    m_openAIKey->setMessage(u"Testing OpenAI…"_s);
    const std::stop_token stop = m_life.token();
    QCoro::connect(APIKeyStore::testConnection(stop), this, [this, stop](const CredentialOutcome &outcome) {
        if (stop.stop_requested())
            return;
        m_openAIKey->setMessage(sentenceOf(outcome));
        m_openAIKey->refresh();
        m_openAIKey->setIsBusy(false);
        report(m_openAIKey, u"OpenAI test"_s);
    });
}

QCoro::Task<> BrainState::refreshBrainCredentialsOnOpen()
{
    const std::stop_token stop = m_life.token();
    for (KeyField *field : {m_openAIKey, m_quennetKey, m_cursorCloudKey})
        field->refresh();
    const KeyField::Status claude = co_await Background::ResultOf(KeyStores::claude().status);
    if (stop.stop_requested())
        co_return;
    m_claudeKey->show(claude);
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

/*
 * Reacts to what the user does with keys and sign-ins: it saves, clears and tests them, and
 * reports the outcome. A test marks its field busy, waits for the service, writes the sentence
 * into the field's message and releases the field. Each task takes a token of m_life before its
 * first wait and asks it after each wait, because the object may be gone by then. If the key
 * belongs to the chosen brain, a probe follows, so that the shown health agrees with the new key.
 */
#include "App/Brain/BrainState.h"

#include "App/AppState.h"
#include "App/Brain/KeyStores.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Sessions/Hosts/CursorCloudAgentClient.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/BrainTrial.h"
#include "Voice/Brains/NimModelCatalogPolicy.h"
#include "Voice/Credentials/APIKeyStore.h"

#include <QPointer>

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

void BrainState::followKeyFields()
{
    const auto follow = [this](const KeyField *field, const QString &savedTitle, const QString &clearedTitle,
                               const auto &useKey) {
        // The report must come before useKey: it reads the field's message, which a test started
        // by useKey replaces at once with "Testing OpenAI…".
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
        // No test is run without a key, or while the draft still holds text.
        if (m_openAIKey->hasKey() && m_openAIKey->draft().isEmpty())
            testOpenAIConnection();
        if (llmProvider() == LLMProvider::OpenAI)
            probeBrain();
    });
    follow(m_quennetKey, u"Quennet Dravo key"_s, u"Quennet Dravo key cleared"_s,
           [this] { m_app.sessions()->refreshContinueStack(m_app.sessions()->agentSessions()); });
    follow(m_cursorCloudKey, u"Cursor cloud API key"_s, u"Cursor cloud API key cleared"_s,
           [] { CursorCloudAgentClient::shared().resetCache(); });
    // The callback lives in the shared client and can outlast this object. The QPointer becomes
    // null when the field is destroyed, and the refusal is then ignored.
    CursorCloudAgentClient::shared().onKeyRefused = [key = QPointer(m_cursorCloudKey)] {
        if (key)
            key->setMessage(u"Cursor refused the key — get a new one"_s);
    };

    connect(m_openAIKey, &KeyField::isOKChanged, this, [this] {
        m_app.talk()->setRealtimeReady(m_openAIKey->hasKey());
        refreshBrainTurboModel();
    });
}

void BrainState::report(const KeyField *field, const QString &title)
{
    noteActivity(title, field->message());
    showStatus(field->message());
}

// Null for a raw value that names no provider, and also for a known provider without a key field.
KeyField *BrainState::serviceKey(const QString &provider) const
{
    const auto known = Cases::fromRawValue<LLMProvider>(provider);
    return known ? serviceKey(*known) : nullptr;
}

void BrainState::followServiceKey(LLMProvider provider)
{
    auto *key = new KeyField(KeyStores::ofService(provider), {}, this);
    // testService() finds the field through this table, so it must be filled before a save can
    // end.
    m_serviceKeys.insert(provider, key);
    connect(key, &KeyField::saveEnded, this, [this, key, provider] {
        report(key, BrainService::of(provider).keyName);
        if (key->draft().isEmpty())
            testService(Cases::rawValue(provider));
    });
    connect(key, &KeyField::cleared, this, [this, provider] {
        noteActivity(BrainService::of(provider).keyName + u" cleared"_s);
        if (llmProvider() == provider)
            probeBrain();
    });
}

void BrainState::testService(const QString &provider)
{
    KeyField *key = serviceKey(provider);
    // A busy field already has work under way, so a second click starts nothing.
    if (!key || key->isBusy())
        return;
    key->setIsBusy(true);
    key->setMessage(u"Testing…"_s);
    // The optional holds a value here, since serviceKey() finds no field for an unknown name.
    askService(*Cases::fromRawValue<LLMProvider>(provider));
}

QCoro::Task<> BrainState::askService(LLMProvider provider)
{
    const std::stop_token stop = m_life.token();
    // The brain is fixed before the question, so that the answer is credited to the model that was
    // asked, even if the settings change meanwhile.
    const auto brain = OrchestratorBrainScope::Snapshot::of(provider);
    const QString problem = co_await BrainTrial::problemOf(brain, stop);
    if (stop.stop_requested())
        co_return;
    KeyField *key = serviceKey(provider);
    key->setMessage(problem.isEmpty() ? u"%1 responded · %2"_s.arg(BrainService::of(provider).name, brain.model)
                                      : problem);
    // The health shown is that of the chosen brain. If another provider was tested, or the choice
    // has changed since, it stays as it is.
    if (brain == OrchestratorBrainScope::Snapshot::fromSettings()) {
        co_await probeBrain();
        if (stop.stop_requested())
            co_return;
        // Must follow the probe, which writes the same two values. A server can pass the probe and
        // still fail a real question, and then the failure has to win.
        if (!problem.isEmpty()) {
            setLlmHealthy(false);
            setLlmStatusDetail(problem);
        }
    }
    showStatus(key->message());
    key->refresh();
    key->setIsBusy(false);
}

void BrainState::beginOpenAIOAuthLogin()
{
    m_openAIKey->setIsBusy(true);
    QCoro::connect(APIKeyStore::beginOAuthLogin(), this, [this](const CredentialOutcome &outcome) {
        m_openAIKey->setMessage(sentenceOf(outcome));
        report(m_openAIKey, u"OpenAI OAuth"_s);
        // The outcome stays in the message for four seconds, with the field still busy, before the
        // key's status is read again.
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
    // The token itself isn't needed. The forced refresh has to end before the status is read
    // below, so that the status shows the sign-in as it is afterwards.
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
        // The object is being destroyed if this token has stopped, so the field must not be
        // touched.
        if (stop.stop_requested())
            return;
        m_openAIKey->setMessage(sentenceOf(outcome));
        m_openAIKey->refresh();
        m_openAIKey->setIsBusy(false);
        report(m_openAIKey, u"OpenAI test"_s);
    });
}

// The order matters: validating NIM fills the list of popular models, from which the last step may
// pick a replacement.
QCoro::Task<> BrainState::refreshBrainCredentialsOnOpen()
{
    const std::stop_token stop = m_life.token();
    // The NIM field isn't in this list, since its state is worked out from the settings by the
    // method called next.
    for (KeyField *field : QList{m_openAIKey, m_quennetKey, m_cursorCloudKey} + m_serviceKeys.values())
        field->refresh();
    refreshNimKeyStatusFromStore();

    // A silent validation fetches the list of models but puts no question to one, and leaves the
    // status line alone.
    if (!llmNimAPIKey().isEmpty() || isOwnMachine(llmNimBaseURL()) || llmProvider() == LLMProvider::Nim)
        co_await validateNimCredentials(Validation::Silent);
    if (!stop.stop_requested() && llmProvider() == LLMProvider::Local)
        co_await refreshLocalModelList();
    if (!stop.stop_requested())
        co_await probeBrain();
    // A successful listing with popular models has already replaced an excluded choice. This
    // catches the rest: after a failed listing, for example, the popular list is empty and the
    // default model is taken.
    if (!stop.stop_requested() && llmProvider() == LLMProvider::Nim
        && NimModelCatalogPolicy::isExcludedFromSelection(llmNimModel()))
        replaceBlockedNimModel();
}

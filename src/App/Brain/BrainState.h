#pragma once

#include "Platform/Published.h"
#include "Settings/BrainChoice.h"
#include "Settings/SettingsChoices.h"
#include "System/LocalModelDiskScanner.h"

#include <QCoroTask>

#include <stop_token>

class AppState;
struct BrainSwitchState;
namespace APIKeyStore {
struct AuthStatus;
}
namespace ChatCompletionsClient {
struct Health;
}

/// The language model that answers, those the user can choose from, and the keys they need.
class BrainState : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, llmHealthy, setLlmHealthy)
    PUBLISHED(bool, llmIsLocal, setLlmIsLocal)
    PUBLISHED(QString, llmModelSlug, setLlmModelSlug) ///< the one shown
    PUBLISHED(QString, llmSelectedModel, setLlmSelectedModel) ///< the one chosen
    PUBLISHED_OPTIONAL(QString, llmTurboModel, setLlmTurboModel)
    PUBLISHED(QList<BrainChoice>, brainRecents, setBrainRecents)
    PUBLISHED(QString, llmFooterLabel, setLlmFooterLabel, QStringLiteral("llm…"))
    PUBLISHED(QString, llmStatusDetail, setLlmStatusDetail)

    PUBLISHED(QStringList, llmDiscoveredModels, setLlmDiscoveredModels)
    PUBLISHED(QList<LocalModelDiskScanner::Model>, llmDiskModels, setLlmDiskModels)
    PUBLISHED(bool, llmModelsLoading, setLlmModelsLoading)
    PUBLISHED(QStringList, providerModelIDs, setProviderModelIDs)
    PUBLISHED(QString, providerModelOwner, setProviderModelOwner)
    PUBLISHED(int, providerModelRevision, setProviderModelRevision)

    PUBLISHED(QString, openAIAuthLabel, setOpenAIAuthLabel, QStringLiteral("Checking…"))
    PUBLISHED(bool, openAIAuthOK, setOpenAIAuthOK)
    PUBLISHED(bool, openAIAuthBusy, setOpenAIAuthBusy)
    PUBLISHED(QString, openAIKeyDraft, setOpenAIKeyDraft)
    PUBLISHED(QString, openAIAuthMessage, setOpenAIAuthMessage)

    PUBLISHED(QString, claudeAuthLabel, setClaudeAuthLabel, QStringLiteral("Use Recheck to detect Claude credentials"))
    PUBLISHED(QString, claudeAuthMessage, setClaudeAuthMessage)
    PUBLISHED(bool, claudeAuthBusy, setClaudeAuthBusy)
    PUBLISHED(QString, claudeKeyDraft, setClaudeKeyDraft)

    PUBLISHED(QString, nimKeyDraft, setNimKeyDraft)
    PUBLISHED(bool, nimKeyBusy, setNimKeyBusy)
    PUBLISHED(bool, nimKeyOK, setNimKeyOK)
    PUBLISHED(QString, nimKeyMessage, setNimKeyMessage)
    PUBLISHED(QStringList, nimDiscoveredModels, setNimDiscoveredModels)
    PUBLISHED(QStringList, nimPopularModels, setNimPopularModels)

    PUBLISHED(QString, quennetKeyDraft, setQuennetKeyDraft)
    PUBLISHED(QString, quennetKeyLabel, setQuennetKeyLabel)
    PUBLISHED(QString, quennetKeyMessage, setQuennetKeyMessage)
    PUBLISHED(QString, cursorCloudKeyDraft, setCursorCloudKeyDraft)
    PUBLISHED(QString, cursorCloudKeyLabel, setCursorCloudKeyLabel)
    PUBLISHED(QString, cursorCloudKeyMessage, setCursorCloudKeyMessage)

public:
    /// Whether a choice goes into the recent ones.
    enum class Record { No, Yes };
    Q_ENUM(Record)
    /// A silent one leaves status line and activity alone.
    enum class Validation { Silent, Loud };

    explicit BrainState(AppState &app);
    ~BrainState() override;

    /// Takes over the model that the settings hold.
    void readSettings();
    void refreshOpenAIAuthStatus();
    void refreshBrainTurboModel();

    // The tasks of this class report their own failures, and need not be awaited.

    /// Of the brain, the OpenAI credential and the agent sidecar. Reads no file on the main thread.
    QCoro::Task<> refreshHealth();
    void applyLLMHealth(const ChatCompletionsClient::Health &health,
                        const QString &chosenModel = modelOfChosenProvider());

    Q_INVOKABLE void applyLLMProvider(BrillhavenSettings::LLMProvider provider, BrainState::Record record);
    Q_INVOKABLE void applyLLMModel(const QString &identifier, BrainState::Record record);
    BrainSwitchState brainSwitchState() const;
    void noteBrainChoice(const BrainChoice &choice);
    /// `owner` is the raw value of a provider.
    void noteProviderModels(const QStringList &models, const QString &owner);
    QCoro::Task<> refreshProviderModelList();
    /// The chosen brain in one line, as the assistant is told about it.
    static QString brainLine();

    QCoro::Task<> refreshLocalModelList();
    QCoro::Task<> launchLocalLLMServer();
    QCoro::Task<> launchLocalStack();
    Q_INVOKABLE void stopLocalLLMServer();

    void refreshNimKeyStatusFromStore();
    Q_INVOKABLE void saveNimAPIKeyFromDraft();
    QCoro::Task<> validateNimCredentials(Validation validation);

    Q_INVOKABLE void recheckClaudeAuth();
    Q_INVOKABLE void beginClaudeOAuthLogin();
    Q_INVOKABLE void saveClaudeAPIKey();
    Q_INVOKABLE void testClaudeConnection();
    Q_INVOKABLE void saveOpenAIAPIKeyFromDraft();
    Q_INVOKABLE void clearOpenAIAPIKey();
    Q_INVOKABLE void beginOpenAIOAuthLogin();
    Q_INVOKABLE void recheckOpenAIOAuth();
    Q_INVOKABLE void testOpenAIConnection();
    Q_INVOKABLE void saveQuennetAPIKeyFromDraft();
    Q_INVOKABLE void clearQuennetAPIKey();
    Q_INVOKABLE void saveCursorCloudAPIKeyFromDraft();
    Q_INVOKABLE void clearCursorCloudAPIKey();
    QCoro::Task<> refreshBrainCredentialsOnOpen();

private:
    static QString modelOfChosenProvider();
    void showStatus(const QString &line);
    void noteActivity(const QString &title, const std::optional<QString> &detail = {});
    void showOpenAIAuthStatus(const APIKeyStore::AuthStatus &status);
    QCoro::Task<> probeBrain();

    QCoro::Task<> exploreProvider(BrillhavenSettings::LLMProvider provider);
    void storeModel(const QString &model);
    void showChosenModel(const QString &model, Record record);
    QCoro::Task<> reportLaunch(QCoro::Task<> launch, QString title);

    void acceptNimListing(const QByteArray &body, Validation validation);
    void applyNimModelCatalog(const QStringList &models, const QString &current);
    void replaceBlockedNimModel();
    void chooseNimModel(const QString &model);

    QCoro::Task<> askClaude();
    void followOpenAICredentials();
    void reportOpenAIAction(const QString &title, const QString &message);
    void followQuennetKey(const QString &message);
    void followCursorCloudKey(const QString &message);

    AppState &m_app;
    std::stop_source m_life; ///< stopped when this object ends; a task asks it after every wait
};

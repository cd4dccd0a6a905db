#pragma once

#include "App/Brain/KeyField.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "Settings/BrainChoice.h"
#include "Settings/SettingsChoices.h"
#include "System/LocalModelDiskScanner.h"

#include <QCoroTask>

class AppState;
struct BrainSwitchState;
namespace ChatCompletionsClient {
struct Health;
}

/// The language model that answers, those the user can choose from, and the keys they need.
class BrainState : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, llmHealthy, setLlmHealthy)
    PUBLISHED(bool, llmUntested, setLlmUntested, true) ///< neither an answer nor a failure is known yet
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
    PUBLISHED(bool, isLaunchingLocal, setIsLaunchingLocal)
    PUBLISHED(QStringList, providerModelIDs, setProviderModelIDs)
    PUBLISHED(QString, providerModelOwner, setProviderModelOwner)
    PUBLISHED(int, providerModelRevision, setProviderModelRevision)

    PUBLISHED(QStringList, nimDiscoveredModels, setNimDiscoveredModels)
    PUBLISHED(QStringList, nimPopularModels, setNimPopularModels)

    Q_PROPERTY(KeyField *openAIKey READ openAIKey CONSTANT)
    Q_PROPERTY(KeyField *nimKey READ nimKey CONSTANT)
    Q_PROPERTY(KeyField *quennetKey READ quennetKey CONSTANT)
    Q_PROPERTY(KeyField *cursorCloudKey READ cursorCloudKey CONSTANT)

public:
    /// Whether a choice is noted among the recent brains.
    enum class Record { No, Yes };
    Q_ENUM(Record)
    /// Whether the result appears in the status line and the activity list.
    enum class Validation { Silent, Loud };
    Q_ENUM(Validation)
    enum class Launch { Server, WholeStack };

    explicit BrainState(AppState &app);

    KeyField *openAIKey() const { return m_openAIKey; }
    KeyField *nimKey() const { return m_nimKey; }
    KeyField *quennetKey() const { return m_quennetKey; }
    KeyField *cursorCloudKey() const { return m_cursorCloudKey; }

    /// For a service whose key lies in a file; null for any other.
    KeyField *serviceKey(BrillhavenSettings::LLMProvider provider) const { return m_serviceKeys.value(provider); }
    Q_INVOKABLE KeyField *serviceKey(const QString &provider) const;
    /// Asks the service a small question. Saving a key does this too.
    Q_INVOKABLE void testService(const QString &provider);

    /// Shows the model that the settings hold.
    void readSettings();
    void refreshOpenAIAuthStatus();
    void refreshBrainTurboModel();

    // The tasks of this class report their own failures and need not be awaited. The `Q_INVOKABLE` beside some of them is
    // for views, which can't call a task.

    /// Checks the brain, the OpenAI credential and the agent sidecar. Reads no file on the main thread.
    QCoro::Task<> refreshHealth();
    /// Checks only the brain. The result is dropped if a newer probe has started.
    QCoro::Task<> probeBrain();
    Q_INVOKABLE void recheckHealth() { probeBrain(); }
    /// For the user's button. A loud check puts its result on the status line.
    QCoro::Task<> checkBrain(Validation validation);
    void applyLLMHealth(const ChatCompletionsClient::Health &health,
                        const QString &chosenModel = modelOfChosenProvider());

    void applyLLMProvider(BrillhavenSettings::LLMProvider provider, BrainState::Record record);
    void applyLLMModel(const QString &identifier, BrainState::Record record);
    BrainSwitchState brainSwitchState() const;
    void noteBrainChoice(const BrainChoice &choice);
    /// `owner` is the raw value of a provider.
    void noteProviderModels(const QStringList &models, const QString &owner);
    QCoro::Task<> refreshProviderModelList();
    /// The name of the shown model, or a text that there is none yet.
    QString modelLabel() const;
    /// The chosen brain in one line, for the assistant's prompt.
    static QString brainLine();

    QCoro::Task<> refreshLocalModelList();
    /// Looks for local models, then probes the brain.
    Q_INVOKABLE void scanLocalModels();
    QCoro::Task<> launchLocalLLMServer();
    QCoro::Task<> launchLocalStack();
    /// Starts the server alone or the whole stack, unless a launch is under way. The server alone needs a model, so the
    /// disk is scanned first if none is known.
    QCoro::Task<> launchLocal(Launch launch);
    void stopLocalLLMServer();

    void refreshNimKeyStatusFromStore();
    /// An empty field doesn't clear the saved key: that one is validated.
    Q_INVOKABLE void saveAndValidateNim();
    /// If the service rejects the key, `justTyped` returns to the field.
    QCoro::Task<> validateNimCredentials(Validation validation, QString justTyped = {});
    Q_INVOKABLE void validateNim(BrainState::Validation validation) { validateNimCredentials(validation); }

    Q_INVOKABLE void beginOpenAIOAuthLogin();
    Q_INVOKABLE void recheckOpenAIOAuth();
    Q_INVOKABLE void testOpenAIConnection();
    QCoro::Task<> refreshBrainCredentialsOnOpen();
    Q_INVOKABLE void openPage() { refreshBrainCredentialsOnOpen(); }

private:
    static QString modelOfChosenProvider();
    void showStatus(const QString &line);
    void noteActivity(const QString &title, const std::optional<QString> &detail = {});

    QCoro::Task<> exploreProvider(BrillhavenSettings::LLMProvider provider);
    void storeModel(const QString &model);
    void showChosenModel(const QString &model, Record record);
    QCoro::Task<> reportLaunch(QCoro::Task<> launch, QString title);

    void followLocalServer();
    void followNimKey();
    void acceptNimListing(const QByteArray &body, Validation validation);
    void applyNimModelCatalog(const QStringList &models, const QString &current);
    void replaceBlockedNimModel();
    void chooseNimModel(const QString &model);

    void followKeyFields();
    void followServiceKey(BrillhavenSettings::LLMProvider provider);
    QCoro::Task<> askService(BrillhavenSettings::LLMProvider provider);
    QCoro::Task<> recheckOpenAISignIn();
    void report(const KeyField *field, const QString &title);

    AppState &m_app;
    KeyField *const m_openAIKey;
    KeyField *const m_nimKey;
    KeyField *const m_quennetKey;
    KeyField *const m_cursorCloudKey;
    QHash<BrillhavenSettings::LLMProvider, KeyField *> m_serviceKeys;

    // Newer work of a kind stops the older.
    StopScope m_probe;
    StopScope m_providerModelLoad;
    StopScope m_localScan;
    StopScope m_nimValidation;
    StopScope m_localLaunch;
    StopScope m_life; ///< the last member, so that it stops first: stopping the others wakes tasks that ask it
};

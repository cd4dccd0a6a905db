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
    /// Whether a choice goes into the recent ones.
    enum class Record { No, Yes };
    Q_ENUM(Record)
    /// A silent one leaves status line and activity alone.
    enum class Validation { Silent, Loud };
    Q_ENUM(Validation)
    enum class Launch { Server, WholeStack };

    explicit BrainState(AppState &app);

    KeyField *openAIKey() const { return m_openAIKey; }
    KeyField *nimKey() const { return m_nimKey; }
    KeyField *quennetKey() const { return m_quennetKey; }
    KeyField *cursorCloudKey() const { return m_cursorCloudKey; }

    /// Of a service whose key lies in a file; none for any other.
    KeyField *serviceKey(BrillhavenSettings::LLMProvider provider) const { return m_serviceKeys.value(provider); }
    Q_INVOKABLE KeyField *serviceKey(const QString &provider) const;
    /// With a small question. A key that was just saved is tested by itself.
    Q_INVOKABLE void testService(const QString &provider);

    /// Takes over the model that the settings hold.
    void readSettings();
    void refreshOpenAIAuthStatus();
    Q_INVOKABLE void refreshBrainTurboModel();

    // The tasks of this class report their own failures, and need not be awaited. Views can't call a task: they have
    // the actions beside them.

    /// Of the brain, the OpenAI credential and the agent sidecar. Reads no file on the main thread.
    QCoro::Task<> refreshHealth();
    /// Of the brain alone. Its result is dropped once a newer probe has started.
    QCoro::Task<> probeBrain();
    Q_INVOKABLE void recheckHealth() { probeBrain(); }
    /// Both, as the user asks for them. A loud check puts its result on the status line.
    Q_INVOKABLE void checkBrain(BrainState::Validation validation) { runCheck(validation); }
    void applyLLMHealth(const ChatCompletionsClient::Health &health,
                        const QString &chosenModel = modelOfChosenProvider());

    Q_INVOKABLE void applyLLMProvider(BrillhavenSettings::LLMProvider provider, BrainState::Record record);
    Q_INVOKABLE void applyLLMModel(const QString &identifier, BrainState::Record record);
    BrainSwitchState brainSwitchState() const;
    void noteBrainChoice(const BrainChoice &choice);
    /// `owner` is the raw value of a provider.
    void noteProviderModels(const QStringList &models, const QString &owner);
    QCoro::Task<> refreshProviderModelList();
    /// The model shown, or that there is none yet.
    QString modelLabel() const;
    /// The chosen brain in one line, as the assistant is told about it.
    static QString brainLine();

    QCoro::Task<> refreshLocalModelList();
    /// The same, then a probe.
    Q_INVOKABLE void scanLocalModels();
    QCoro::Task<> launchLocalLLMServer();
    QCoro::Task<> launchLocalStack();
    /// One of the two, unless one is under way. For the server alone it first scans the disk, if no model is known.
    QCoro::Task<> launchLocal(Launch launch);
    Q_INVOKABLE void stopLocalLLMServer();

    Q_INVOKABLE void refreshNimKeyStatusFromStore();
    /// With an empty field it validates the key in force instead of clearing it.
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
    QCoro::Task<> runCheck(Validation validation);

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

    // Of each kind only the newest work counts.
    StopScope m_probe;
    StopScope m_providerModelLoad;
    StopScope m_localScan;
    StopScope m_nimValidation;
    StopScope m_localLaunch;
    StopScope m_life; ///< the last, so that it is stopped before the others wake whoever waits for them
};

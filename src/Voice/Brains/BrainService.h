#pragma once

#include "Language/TurnAnswer.h"
#include "Voice/Brains/BrainComplaint.h"
#include "Voice/Brains/BrainConfig.h"
#include "Voice/Credentials/CredentialOutcome.h"
#include "Voice/Credentials/KeyFile.h"

/// All that differs from one language-model service to the next. Whoever needs a list of them makes it from these records.
struct BrainService
{
    /// Where the choice of its model is stored.
    struct ModelSetting
    {
        QString (*read)() = nullptr;
        void (*store)(const QString &model) = nullptr;
        QString byDefault;

        template<const auto &setting>
        static ModelSetting of()
        {
            return {[] { return setting(); }, [](const QString &model) { setting.set(model); },
                    setting.byDefault.toString()};
        }
    };

    /// The service's card in the first-run setup.
    struct SetupCard
    {
        int place; ///< of the card among the others
        QString id;
        QString name;
        QString detail;
        QString serverAddress = {}; ///< set if the card stands for a server that the user could also type in
        QString serverModel = {};
    };

    /// What proves that the service can be asked.
    enum class Proof {
        Credential, ///< a key or sign-in, until it is refused
        Answer, ///< only an answer to this key and model
        Listing, ///< the server's list of models
    };

    /// What the user is told while the service has no key, sign-in or server. An empty text is replaced by `line`.
    struct Absence
    {
        QString line;
        QString inChat; ///< "%1" is where the list of sessions goes; without a "%1" the list follows
        QString hint; ///< "%1" is what it is wanted for
        QString atWindow; ///< "%1" is what should be read
    };

    struct Overload
    {
        QString headline;
        QString advice;
    };

    /// Limits of the short answers, which take no tools.
    struct Limits
    {
        int pageTokens = 480;
        int sessionTokens = 320;
        double pageTemperature = 0.12;
        qsizetype context = 4000;
        int maxTokens = 90;
        double temperature = 0.3;
    };

    QString name; ///< in sentences
    QString title; ///< in lists
    QString detail; ///< what the service is, and what it needs
    QString badge; ///< behind a model's name
    QString inPrompt = {}; ///< how a brain is told which it is: "%1" is the model, "%2" the server

    ModelSetting model;
    QStringList models; ///< on offer until the service has listed its own
    QString modelsTitle;
    QString modelsNote;

    QString address; ///< unless `configure` sets another
    std::optional<KeyFile> keyFile;
    QString keyName = {}; ///< "Anthropic API key"
    QString keyPrefix = {};
    QString keySource = {}; ///< the page where the user gets one
    BrainConfig::Transport transport = BrainConfig::ChatCompletions;
    void (*configure)(BrainConfig &config, const OrchestratorBrainScope::Snapshot &brain) = nullptr;
    /// Puts in the server and key that the user has chosen, for a service that can run on the user's own machine.
    void (*addServer)(OrchestratorBrainScope::Snapshot &brain) = nullptr;
    /// Changes the texts and limits that depend on that server.
    void (*adapt)(BrainService &service, const QString &serverAddress) = nullptr;
    bool listsForAll = false; ///< the list of models also comes with a key that is refused for questions
    bool forbidsWrongKeys = false; ///< by status 403, which elsewhere is about the model or the country
    std::chrono::seconds longestSilence{180}; ///< any model may think for minutes without a word

    Proof proof = Proof::Credential;
    QString whenMissing; ///< what the user must do before the service can be asked
    QString missingLabel; ///< a short `whenMissing` for the footer
    QString whenOnline; ///< "%1" is the model
    QString whenSilent; ///< the server doesn't answer
    Absence absence;
    Overload overload;
    /// The service's own words for a failure; empty where the general ones do.
    TurnAnswer (*reply)(BrainComplaint complaint, const QString &model, const QString &detail) = nullptr;
    QString (*thinking)(const QString &model) = nullptr; ///< the status line while the model is asked
    Limits limits;
    std::optional<Limits> limitsWhenFast; ///< in Super Fast mode

    std::optional<SetupCard> setup;

    /// A name with a capital, as a sentence begins with it.
    static QString atStart(const QString &name);

    static const BrainService &of(LLMProvider provider);
    static BrainService of(const OrchestratorBrainScope::Snapshot &brain);
    /// With the name of the server that is set in the settings.
    static BrainService asSet(LLMProvider provider);
    static BrainService of(const BrainConfig &brain);
    /// The services that the user can choose from.
    static QList<LLMProvider> offered();

    /// Whether an answer with that status is about the key.
    bool refusesKeyBy(int status) const { return status == 401 || (status == 403 && forbidsWrongKeys); }

    /// The next four need a `keyFile`, but for `keyNote`, which is empty without one.
    CredentialOutcome saveKey(const QString &typed) const;
    QString keyStatus() const;
    QString keyPlaceholder() const;
    QString keyNote() const;
};

// Each has its own file in Services/. The subscription is another way to OpenAI.
namespace BrainServices {

BrainService openAI();
BrainService subscription();
BrainService local();
BrainService grok();
BrainService claude();
BrainService onDevice();
BrainService nim();

} // namespace BrainServices

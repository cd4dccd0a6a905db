#pragma once

#include "Settings/BrainChoice.h"
#include "Settings/RecordSetting.h"
#include "Settings/SettingsChoices.h"

namespace BrillhavenSettings {

/// Replaces an earlier default first, once.
struct NimModelSetting : TextSetting
{
    QString operator()() const;
};

/// Until the user has chosen a model, one that the server was found to have.
struct LocalModelSetting : TextSetting
{
    QString operator()() const;
    void set(const QString &model) const;
    bool isChosen() const;
    void setFound(const QString &model) const;
    /// The chosen model belongs to the server before, which may be in use again one day.
    void noteNewServer() const;
};

/// The address of a server that the user can choose. A stored key stays with the address that it was given for.
struct ServerAddressSetting : TextSetting
{
    QStringView keyOwner; ///< the setting that names the server of the stored key

    void set(const QString &address) const;
};

struct LocalAddressSetting : ServerAddressSetting
{
    void set(const QString &address) const;
};

/// A key belongs to the server that it was given for, and no other gets it.
struct ServerKeySetting : SecretSetting
{
    ServerAddressSetting server;

    /// Of the server in use.
    QString operator()() const;
    QString of(const QString &address) const;
    void set(const QString &value) const;
};

/// For NVIDIA's own service, the environment's key stands in for a missing one.
struct NimKeySetting : ServerKeySetting
{
    QString operator()() const;
    QString of(const QString &address) const;
};

/// The main brain's provider, until one is chosen.
struct HudProviderSetting
{
    QStringView key;

    LLMProvider operator()() const;
    void set(LLMProvider provider) const;
};

/// What an older version chose is switched off, once.
struct FastModeSetting : TruthSetting
{
    bool operator()() const;
    void set(bool value) const;
};

inline constexpr ChoiceSetting<LLMProvider> llmProvider{u"brillhaven.llmProvider", LLMProvider::AppleFoundation};
inline constexpr LocalModelSetting llmLocalModel{u"brillhaven.llmLocalModel", u"qwen3.5:35b"};
inline constexpr TextSetting llmGrokModel{u"brillhaven.llmGrokModel", u"grok-4.5"};
inline constexpr TextSetting llmClaudeModel{u"brillhaven.llmClaudeModel", u"claude-sonnet-5", Trim::Always};
inline constexpr NimModelSetting llmNimModel{u"brillhaven.llmNimModel", u"meta/llama-3.1-8b-instruct", Trim::Always};
inline constexpr RecordSetting<QList<BrainChoice>> brainRecents{u"brillhaven.brainRecents.v1"};

inline constexpr LocalAddressSetting llmLocalBaseURL{
    {{u"brillhaven.llmLocalBaseURL", u"http://127.0.0.1:11434/v1"}, u"brillhaven.llmLocalAPIKeyServer"}};
inline constexpr ServerKeySetting llmLocalAPIKey{{u"brillhaven.llmLocalAPIKey"}, llmLocalBaseURL};
inline constexpr ServerAddressSetting llmNimBaseURL{
    {u"brillhaven.llmNimBaseURL", u"https://integrate.api.nvidia.com/v1", Trim::Always},
    u"brillhaven.llmNimAPIKeyServer"};
inline constexpr NimKeySetting llmNimAPIKey{{{u"brillhaven.llmNimAPIKey", Trim::Always}, llmNimBaseURL}};

// OpenAI may move or close what its own command-line tool uses. The id is `CLIENT_ID` in that tool's sources.
inline constexpr TextSetting codexBaseURL{u"brillhaven.codexBaseURL", u"https://chatgpt.com/backend-api/codex"};
inline constexpr TextSetting codexClientID{u"brillhaven.codexClientID", u"app_EMoamEEZ73f0CkXaXp7hrann"};

inline constexpr TruthSetting hudUsesSharedBrain{u"brillhaven.hudUsesSharedBrain", true};
inline constexpr HudProviderSetting hudLlmProvider{u"brillhaven.hudLlmProvider"};
inline constexpr TextSetting hudLlmModel{u"brillhaven.hudLlmModel"};

inline constexpr FastModeSetting superFastMode{u"brillhaven.fastRivudero", false};
inline constexpr ReadOnly<ChoiceSetting<OrchestratorEngine>> orchestratorEngine{u"brillhaven.orchestratorEngine",
                                                                                OrchestratorEngine::Native};

/// Completes what people type or copy, as "localhost:11434" or "https://a.org/v1/chat/completions".
QString normalizeLocalBaseURL(const QString &text);
/// Ends in "/v1"; the hosted service for a blank text.
QString normalizeNimBaseURL(const QString &text);
/// Whether the server runs on this computer.
bool isOwnMachine(const QString &url);
void cacheCodexCatalog(const QStringList &models);
QStringList cachedCodexCatalog();
/// Whether the ChatGPT subscription serves the model, and not the platform API. Without a catalog, the cached one counts.
bool isCodexSubscriptionModel(const QString &model, const std::optional<QStringList> &catalogModels = std::nullopt);

} // namespace BrillhavenSettings

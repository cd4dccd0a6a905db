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

/// Until the user has chosen one, a model that their server was found to have.
struct LocalModelSetting : TextSetting
{
    QString operator()() const;
    bool isChosen() const;
    void setFound(const QString &model) const;
};

/// While there is none, the environment's key.
struct NimKeySetting : SecretSetting
{
    QString operator()() const;
};

/// While there is none, the main brain's provider.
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

inline constexpr TextSetting llmLocalBaseURL{u"brillhaven.llmLocalBaseURL", u"http://127.0.0.1:11434/v1"};
inline constexpr SecretSetting llmLocalAPIKey{u"brillhaven.llmLocalAPIKey"};
inline constexpr TextSetting llmNimBaseURL{u"brillhaven.llmNimBaseURL", u"https://integrate.api.nvidia.com/v1",
                                           Trim::Always};
inline constexpr NimKeySetting llmNimAPIKey{u"brillhaven.llmNimAPIKey", Trim::Always};
inline constexpr TruthSetting llmClaudeUseAPIKey{u"brillhaven.llmClaudeUseAPIKey", false};

// OpenAI may move or close what its own command-line tool uses. The id is `CLIENT_ID` in that tool's sources.
inline constexpr TextSetting codexBaseURL{u"brillhaven.codexBaseURL", u"https://chatgpt.com/backend-api/codex"};
inline constexpr TextSetting codexClientID{u"brillhaven.codexClientID", u"app_EMoamEEZ73f0CkXaXp7hrann"};

inline constexpr TruthSetting hudUsesSharedBrain{u"brillhaven.hudUsesSharedBrain", true};
inline constexpr HudProviderSetting hudLlmProvider{u"brillhaven.hudLlmProvider"};
inline constexpr TextSetting hudLlmModel{u"brillhaven.hudLlmModel"};

inline constexpr FastModeSetting superFastMode{u"brillhaven.fastRivudero", false};
inline constexpr ReadOnly<ChoiceSetting<OrchestratorEngine>> orchestratorEngine{u"brillhaven.orchestratorEngine",
                                                                                OrchestratorEngine::Native};

// The models on offer before a provider has named its own.
QStringList cloudModelPresets();
QStringList localModelPresets();
QStringList claudeModelPresets();
QStringList nimModelPresets();

/// What people type or copy: without "http://" or "/v1", or the address of one question.
QString normalizeLocalBaseURL(const QString &text);
/// Ends in "/v1"; the hosted service for a blank text.
QString normalizeNimBaseURL(const QString &text);
bool isNimLocalHost(const QString &url);
void cacheCodexCatalog(const QStringList &models);
QStringList cachedCodexCatalog();
/// Whether the ChatGPT subscription serves the model, and not the platform API. Without a catalog, the cached one counts.
bool isCodexSubscriptionModel(const QString &model, const std::optional<QStringList> &catalogModels = std::nullopt);

} // namespace BrillhavenSettings

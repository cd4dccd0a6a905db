#include "Settings/BrainSettings.h"

#include "Platform/Expression.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace BrillhavenSettings {

static void migrateStuckNimDefaultModelIfNeeded()
{
    constexpr TruthSetting isDone{u"brillhaven.migratedNim70bDefault.v1", false};
    if (isDone())
        return;
    const QString model = TextSetting{llmNimModel.key}().trimmed();
    if (model.isEmpty() || model == "meta/llama-3.3-70b-instruct"_L1) {
        llmNimModel.set(llmNimModel.byDefault.toString());
        log(u"[NIM] migrated default model → %1 (70B hangs on cloud)"_s.arg(llmNimModel.byDefault));
    }
    isDone.set(true);
}

QString NimModelSetting::operator()() const
{
    migrateStuckNimDefaultModelIfNeeded();
    return TextSetting::operator()();
}

constexpr TextSetting foundLocalModel{u"brillhaven.llmLocalModelFound"};

QString LocalModelSetting::operator()() const
{
    const QString found = foundLocalModel();
    return isChosen() || found.isEmpty() ? TextSetting::operator()() : found;
}

bool LocalModelSetting::isChosen() const
{
    return !TextSetting{key}().isEmpty();
}

void LocalModelSetting::setFound(const QString &model) const
{
    foundLocalModel.set(model);
}

QString NimKeySetting::operator()() const
{
    QString secret = SecretSetting::operator()();
    for (const char *variable : {"NVIDIA_API_KEY", "NGC_API_KEY"}) {
        if (secret.isEmpty())
            secret = qEnvironmentVariable(variable).trimmed();
    }
    return secret;
}

LLMProvider HudProviderSetting::operator()() const
{
    return ChoiceSetting<LLMProvider>{key, llmProvider()}();
}

void HudProviderSetting::set(LLMProvider provider) const
{
    persist(Cases::rawValue(provider), key);
}

static void migrateAssistantModeIfNeeded()
{
    constexpr QStringView marker = u"brillhaven.assistantModeSmartDefaultV1";
    if (liveStore().value(marker))
        return;
    persist(false, superFastMode.key);
    persist(true, marker);
}

bool FastModeSetting::operator()() const
{
    migrateAssistantModeIfNeeded();
    return TruthSetting::operator()();
}

void FastModeSetting::set(bool value) const
{
    migrateAssistantModeIfNeeded();
    TruthSetting::set(value);
}

QStringList cloudModelPresets()
{
    return {u"gpt-5.6-luna"_s, u"gpt-5.6-sol"_s, u"gpt-5.6-terra"_s, u"gpt-5.5"_s, u"gpt-4o-mini"_s, u"gpt-4o"_s};
}

QStringList localModelPresets()
{
    return {u"qwen3.5:35b"_s,  u"qwen3:32b"_s,    u"qwen2.5:32b"_s,     u"qwen2.5-coder:32b"_s, u"qwen2.5:14b"_s,
            u"llama3.1:70b"_s, u"llama3.3:70b"_s, u"deepseek-r1:32b"_s, u"mistral-small3.1"_s,  u"gemma3:27b"_s};
}

QStringList claudeModelPresets()
{
    return {u"claude-sonnet-5"_s, u"claude-haiku-4-5-20251001"_s, u"claude-opus-5"_s, u"claude-fable-5-1"_s};
}

QStringList nimModelPresets()
{
    return {u"meta/llama-3.1-8b-instruct"_s, u"mistralai/mistral-nemotron"_s,
            u"minimaxai/minimax-m3"_s,       u"nvidia/llama-3.3-nemotron-super-49b-v1"_s,
            u"minimaxai/minimax-m2.7"_s,     u"z-ai/glm5"_s,
            u"moonshotai/kimi-k2.6"_s,       u"mistralai/mistral-large-3"_s,
            u"mistralai/mistral-nemo"_s,     u"nvidia/nemotron-3.5-lightning"_s,
            u"deepseek-ai/deepseek-r1"_s};
}

QString normalizeLocalBaseURL(const QString &text)
{
    static const Expression host(
        uR"(^(?:localhost|[\w\-]+(?=:\d)|[\w\-]+(?:\.[\w\-]+)+|\[[0-9a-fA-F:]+\])(?::\d+)?(?:/|$))");
    static const Expression question(
        uR"(/(?:api/(?:chat|generate|tags)|(?:chat/)?completions|models|responses|embeddings)/?$)");
    static const Expression withoutPath(uR"(^(https?://[^/?#]+)/?$)");
    QString url = text.trimmed();
    if (url.contains(host))
        url.prepend("http://"_L1);
    return url.remove(question).replace(withoutPath, uR"(\1/v1)"_s);
}

QString normalizeNimBaseURL(const QString &text)
{
    QString url = text.trimmed();
    if (url.isEmpty())
        return llmNimBaseURL.byDefault.toString();
    if (url.endsWith(u'/'))
        url.chop(1);
    return url.endsWith("/v1"_L1) ? url : url + "/v1"_L1;
}

bool isNimLocalHost(const QString &url)
{
    return Text::containsAny(url.toLower(), {u"127.0.0.1", u"localhost", u"0.0.0.0"});
}

static constexpr QStringView codexCatalogKey = u"bh.codexModelCatalog";

void cacheCodexCatalog(const QStringList &models)
{
    Platform::current().preferences->standard().set(codexCatalogKey, models);
}

QStringList cachedCodexCatalog()
{
    return Platform::current().preferences->standard().texts(codexCatalogKey).value_or(QStringList());
}

bool isCodexSubscriptionModel(const QString &model, const std::optional<QStringList> &catalogModels)
{
    const QString id = model.trimmed().toLower();
    if (id.isEmpty())
        return false;
    const QStringList catalog = catalogModels ? *catalogModels : cachedCodexCatalog();
    return catalog.contains(id, Qt::CaseInsensitive) || Text::startsWithAny(id, {u"gpt-5.6-", u"gpt-5.5", u"gpt-5.4"})
        || id.contains("codex-spark"_L1) || id == "codex-auto-review"_L1;
}

} // namespace BrillhavenSettings

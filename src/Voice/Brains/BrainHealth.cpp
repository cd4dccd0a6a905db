#include "Voice/Brains/ChatCompletionsClient.h"

#include "Platform/Background.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/AppleFoundationLLMClient.h"
#include "Voice/Brains/BrainTraits.h"
#include "Voice/Brains/ClaudeVerification.h"
#include "Voice/Brains/HudBrainPolicy.h"
#include "Voice/Brains/ProviderCLIModelCatalog.h"
#include "Voice/Brains/RefusedKeys.h"
#include "Voice/Credentials/ClaudeCredentialStore.h"

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;

static Health online(const BrainConfig &brain, const QString &detail, const QString &footerLabel = {})
{
    return {true, brain.isLocal, brain.model, detail,
            footerLabel.isEmpty() ? HudBrainPolicy::shortModelName(brain.model) : footerLabel};
}

static Health offline(const BrainConfig &brain, const QString &detail, const QString &footerLabel)
{
    return {false, brain.isLocal, brain.model, detail, footerLabel};
}

static Health untried(const BrainConfig &brain, const QString &detail, const QString &footerLabel)
{
    return {false, brain.isLocal, brain.model, detail, footerLabel, true};
}

static Health refused(const BrainConfig &brain)
{
    return untried(brain, u"The key or sign-in was refused — renew it in Settings → Brain"_s, u"key refused"_s);
}

static Health openAIHealth(const BrainConfig &brain)
{
    const bool isSubscription = brain.transport == BrainConfig::Subscription;
    if (brain.bearer.isEmpty())
        return offline(brain, brain.missingCredential(), isSubscription ? u"no oauth"_s : u"no key"_s);
    if (RefusedKeys::shared().contains(brain))
        return refused(brain);
    return online(brain, (isSubscription ? u"Codex OAuth · "_s : u"OpenAI ready · "_s) + brain.model);
}

static Health grokHealth(const BrainConfig &brain)
{
    if (brain.bearer.isEmpty())
        return offline(brain, brain.missingCredential(), u"no grok"_s);
    return RefusedKeys::shared().contains(brain) ? refused(brain)
                                                 : online(brain, u"Grok · %1 (xAI OAuth)"_s.arg(brain.model));
}

static Health claudeHealth(const BrainConfig &brain, bool hasAnsweredRecently)
{
    if (!ClaudeCredentialStore::credential())
        return offline(brain, u"No usable Claude credentials · use Test in Settings"_s, u"no claude"_s);
    if (hasAnsweredRecently)
        return online(brain, u"Claude Messages responded recently · "_s + brain.model, u"claude"_s);
    return untried(brain, ClaudeCredentialStore::statusLabel() + u" · use Test in Settings"_s, u"untested"_s);
}

static Health onDeviceHealth(const BrainConfig &brain)
{
    const auto model = AppleFoundationLLMClient::availability();
    return model.available ? online(brain, model.message, u"apple"_s) : offline(brain, model.message, u"ai off"_s);
}

static QCoro::Task<Health> serverHealth(BrainConfig brain, std::stop_token stop)
{
    const QString offLabel = brain.provider == LLMProvider::Nim ? u"nim off"_s : u"llm off"_s;
    if (const QString missing = brain.missingCredential(); !missing.isEmpty())
        co_return offline(brain, missing, offLabel);

    const auto models = co_await ProviderCLIModelCatalog::listing(brain, std::chrono::seconds(2), stop);
    if (!models && models.error().kind == ClientError::BadURL)
        co_return offline(brain, u"Bad local LLM URL: "_s + brain.baseURL, offLabel);
    if (!models && models.error().kind == ClientError::MissingCredentials)
        co_return offline(brain, u"Check the API key — "_s + models.error().sentence, offLabel);
    if (!models && models.error().kind == ClientError::Refused && models.error().status < 500)
        co_return offline(brain, u"%1 lists no models — %2"_s.arg(brain.baseURL, models.error().sentence), offLabel);
    if (!models)
        co_return offline(brain, u"Local LLM offline — start Ollama/LM Studio and load "_s + brain.model, offLabel);
    if (RefusedKeys::shared().contains(brain))
        co_return refused(brain);

    const bool isOffered = std::ranges::any_of(
        *models, [&brain](const QString &model) { return BrainTraits::isSameModel(model, brain.model); });
    if (!isOffered && brain.provider == LLMProvider::Local && !BrillhavenSettings::llmLocalModel.isChosen()) {
        const auto usable =
            std::ranges::find_if(*models, [](const QString &model) { return !model.contains("embed"_L1); });
        if (usable != models->cend()) {
            BrillhavenSettings::llmLocalModel.setFound(*usable);
            brain.model = *usable;
            co_return online(brain, u"Local LLM online · "_s + brain.model);
        }
    }
    if (!isOffered && !models->isEmpty()) {
        co_return offline(brain,
                          u"The server at %1 has no model “%2” — choose one of its %3 in Settings → Brain"_s.arg(
                              brain.baseURL, brain.model, QString::number(models->size())),
                          u"no model"_s);
    }
    if (!isOffered)
        co_return online(brain,
                         u"Local LLM online at %1 — model “%2” may not be loaded"_s.arg(brain.baseURL, brain.model));
    co_return online(brain, u"Local LLM online · "_s + brain.model);
}

QCoro::Task<Health> ChatCompletionsClient::probe(std::stop_token stop, Brain brain)
{
    // The probe recurs, so the files of the credentials are read on another thread.
    const BrainConfig found = co_await Background::ResultOf([brain] { return config(brain); });
    if (stop.stop_requested())
        co_return Health();
    switch (brain.provider) {
    case LLMProvider::OpenAI: co_return openAIHealth(found);
    case LLMProvider::Grok: co_return grokHealth(found);
    case LLMProvider::Claude:
        co_return co_await Background::ResultOf(
            std::bind_front(claudeHealth, found, ClaudeVerification::hasAnsweredRecently(found)));
    case LLMProvider::AppleFoundation: co_return onDeviceHealth(found);
    case LLMProvider::Local:
    case LLMProvider::Nim: break;
    }
    co_return co_await serverHealth(found, stop);
}

QCoro::Task<QStringList> ChatCompletionsClient::listLocalModels(std::stop_token stop)
{
    Brain brain = Brain::fromSettings();
    brain.provider = LLMProvider::Local;
    const auto models = co_await ProviderCLIModelCatalog::listing(config(brain), std::chrono::seconds(3), stop);
    co_return models ? *models : QStringList();
}

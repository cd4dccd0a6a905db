#include "Voice/Brains/ProviderCLIModelCatalog.h"

#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainFailurePolicy.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/NimModelCatalogPolicy.h"
#include "Voice/Brains/RefusedKeys.h"
#include "Voice/Credentials/APIKeyStore.h"

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// The subscription lists only models that this version of the Codex tool can use.
static constexpr QStringView subscriptionListing = u"/models?client_version=0.177.3";

static QStringList subscriptionModels(const QByteArray &body)
{
    QStringList models;
    for (const QJsonValue model : Json::parse(body)["models"_L1].toArray()) {
        if (model["visibility"_L1] != "hide"_L1)
            models << model["slug"_L1].toString();
    }
    models.removeAll(QString());
    return models;
}

/// Cloud providers also list their models for sound, pictures and search.
static bool isUnfitForChat(const QString &model)
{
    return Text::containsAny(model,
                             {u"whisper", u"tts", u"transcribe", u"audio", u"realtime", u"dall-e", u"image", u"imagine",
                              u"sora", u"moderation", u"davinci", u"babbage"});
}

static BrainConfig brainToList(LLMProvider provider)
{
    if (provider == LLMProvider::OpenAI)
        return APIKeyStore::oauthAccessToken() ? BrainConfig::subscription({}) : BrainConfig::openAIPlatform({});
    return config(Brain::of(provider));
}

QCoro::Task<ProviderCLIModelCatalog::Models> ProviderCLIModelCatalog::listing(BrainConfig brain,
                                                                              std::chrono::milliseconds limit,
                                                                              std::stop_token stop)
{
    const bool isSubscription = brain.transport == BrainConfig::Subscription;
    const auto answer =
        co_await Http::send(brain.request(isSubscription ? subscriptionListing : u"/models", limit), stop);
    if (!answer || !BrainService::of(brain.provider).listsForAll)
        RefusedKeys::shared().note(brain, answer ? answer->status : answer.error().answer.status);
    if (!answer && answer.error().kind != HttpError::Refused)
        co_return mapTransportError(answer.error());
    if (!answer || BrainFailurePolicy::isWebPage(*answer)) {
        const HttpError refusal = answer ? HttpError{HttpError::Refused, {}, *answer} : answer.error();
        ClientError error = BrainFailurePolicy::ofHttp(refusal, brain.bearer, Platform::current().clock->now()).error;
        if (BrainService::of(brain.provider).refusesKeyBy(refusal.answer.status))
            error.kind = ClientError::MissingCredentials;
        co_return error;
    }
    co_return isSubscription ? subscriptionModels(answer->body) : NimModelCatalogPolicy::parseModelIds(answer->body);
}

QCoro::Task<ProviderCLIModelCatalog::Models> ProviderCLIModelCatalog::load(LLMProvider provider, std::stop_token stop)
{
    const BrainConfig stored = co_await Background::ResultOf(std::bind_front(brainToList, provider));
    if (stop.stop_requested())
        co_return BrainFailurePolicy::cancelled().error;
    const BrainConfig brain = co_await withFreshSignIn(stored, stop);
    QStringList models;
    if (brain.transport != BrainConfig::OnDevice && brain.missingCredential().isEmpty()) {
        if (const auto listed = co_await listing(brain, brain.isLocal ? 3s : 10s, stop))
            models = *listed;
    }
    if (stop.stop_requested())
        co_return BrainFailurePolicy::cancelled().error;

    if (brain.transport == BrainConfig::Subscription && !models.isEmpty())
        BrillhavenSettings::cacheCodexCatalog(models);
    models.removeIf(NimModelCatalogPolicy::isForSearchOnly);
    if (!brain.isLocal)
        models.removeIf(isUnfitForChat);
    if (provider == LLMProvider::Nim)
        models.removeIf(NimModelCatalogPolicy::isExcludedFromSelection);
    co_return models.isEmpty() ? fallbackModels(provider) : models;
}

QStringList ProviderCLIModelCatalog::fallbackModels(LLMProvider provider)
{
    return BrainService::of(provider).models;
}

QStringList ProviderCLIModelCatalog::displayList(const QStringList &discovered, const QString &owner,
                                                 LLMProvider provider)
{
    return owner == Cases::rawValue(provider) && !discovered.isEmpty() ? discovered : fallbackModels(provider);
}

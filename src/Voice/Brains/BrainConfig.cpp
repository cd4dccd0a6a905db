/*
 * Works out where a brain is reached, with which model and credential, and makes HTTP requests
 * that carry them. The address and transport come from the provider's BrainService, while the
 * OpenAI variants fill them in themselves and choose between the subscription and a platform key.
 * Credentials are copied into the configuration when it is made, so a later change in the store
 * doesn't reach it. For the subscription, withFreshSignIn exchanges the token in such a copy.
 */
#include "Voice/Brains/BrainConfig.h"

#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Settings/BrainSettings.h"
#include "Settings/ProviderAddresses.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Credentials/APIKeyStore.h"

using namespace Qt::StringLiterals;

// The override replaces the chosen model unless it is empty. The service's own configure step runs
// last and so sees, and may change, everything that was filled in before.
BrainConfig BrainConfig::of(const OrchestratorBrainScope::Snapshot &brain, const QString &modelOverride)
{
    const BrainService &service = BrainService::of(brain.provider);
    BrainConfig config{.provider = brain.provider,
                       .transport = service.transport,
                       .baseURL = service.address,
                       .model = (modelOverride.isEmpty() ? brain.model : modelOverride).trimmed()};
    if (service.keyFile)
        config.bearer = service.keyFile->key().value_or(QString());
    if (service.configure)
        service.configure(config, brain);
    return config;
}

// Snapshot and model are copied into the lambda, as it runs on another thread.
QCoro::Task<BrainConfig> BrainConfig::freshOf(OrchestratorBrainScope::Snapshot brain, QString modelOverride)
{
    const BrainService &service = BrainService::of(brain.provider);
    if (service.addServer || service.transport == OnDevice)
        co_return of(brain, modelOverride); // the credentials of these are no files
    co_return co_await Background::ResultOf([brain, modelOverride] { return of(brain, modelOverride); });
}

BrainConfig BrainConfig::openAI(const QString &model)
{
    if (!APIKeyStore::shouldUseCodexSubscriptionTransport(model))
        return openAIPlatform(model);
    // A model that matches is exchanged for one the subscription is asked for instead: “O3-mini”
    // matches, as case is ignored, while “gpt-5” goes through unchanged. The anchor keeps an “o3”
    // further inside a name from matching.
    static const Expression platformOnly(uR"((?i)^(gpt-4|o\d))"); // "gpt-4o", "o3"
    return subscription(model.contains(platformOnly) ? u"gpt-5.6-luna"_s : model);
}

BrainConfig BrainConfig::openAIPlatform(const QString &model)
{
    return {.provider = LLMProvider::OpenAI,
            .baseURL = ProviderAddresses::current().openAI,
            .model = model,
            .bearer = APIKeyStore::openAIAPIKey().value_or(QString())};
}

BrainConfig BrainConfig::subscription(const QString &model)
{
    return {.provider = LLMProvider::OpenAI,
            .transport = Subscription,
            .baseURL = BrillhavenSettings::codexBaseURL(),
            .model = model,
            .bearer = APIKeyStore::oauthAccessToken().value_or(QString()),
            .accountId = APIKeyStore::oauthAccountId().value_or(QString())};
}

// The subscription has the same provider value as the platform, so only the transport can tell the
// two apart.
QString BrainConfig::providerName() const
{
    return transport == Subscription ? u"codex"_s : Cases::rawValue(provider);
}

// A local server may do without a key, so an empty bearer is no obstacle there.
QString BrainConfig::missingCredential() const
{
    return bearer.isEmpty() && !isLocal ? BrainService::of(*this).whenMissing : QString();
}

Http::Request BrainConfig::request(QStringView path, std::chrono::milliseconds limit) const
{
    // One closing slash is dropped, so “/v1/” becomes “/v1” and the path has to bring its own
    // leading slash.
    const QString base = baseURL.endsWith(u'/') ? baseURL.chopped(1) : baseURL;
    Http::Request request{.url = QUrl(base + path.toString()), .limit = limit};
    // This assignment replaces all headers, so it must stay ahead of the lines that add single
    // ones. With an empty bearer no Authorization header is sent at all, rather than one with a
    // bare “Bearer”.
    if (transport == AnthropicMessages)
        request.headers = {{"x-api-key", bearer.toUtf8()}, {"anthropic-version", "2026-10-21"}};
    else if (!bearer.isEmpty())
        request.headers["Authorization"] = "Bearer " + bearer.toUtf8();
    if (transport == Subscription)
        request.headers["originator"] = "brillhaven";
    if (!accountId.isEmpty())
        request.headers["chatgpt-account-id"] = accountId.toUtf8();
    return request;
}

// Other transports get their configuration back unchanged. If no token can be had, the bearer
// becomes empty instead of keeping the old one, and missingCredential can then report it. The
// account id stays as it was.
QCoro::Task<BrainConfig> withFreshSignIn(BrainConfig config, std::stop_token stop)
{
    if (config.transport == BrainConfig::Subscription) {
        const auto token = co_await APIKeyStore::oauthAccessToken(APIKeyStore::Refresh::WhenDue, stop);
        config.bearer = token.value_or(QString());
    }
    co_return config;
}

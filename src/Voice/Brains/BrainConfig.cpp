#include "Voice/Brains/BrainConfig.h"

#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Quota/Grok/GrokQuotaFetcher.h"
#include "Settings/BrainSettings.h"
#include "Settings/ProviderAddresses.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Credentials/ClaudeCredentialStore.h"
#include "Voice/Credentials/CredentialFiles.h"

using namespace Qt::StringLiterals;

static QString grokAuthFile()
{
    return GrokQuotaFetcher::grokHomeURL(QProcessEnvironment::systemEnvironment()) + "/auth.json"_L1;
}

static BrainConfig openAI(const QString &model)
{
    if (!APIKeyStore::shouldUseCodexSubscriptionTransport(model))
        return BrainConfig::openAIPlatform(model);
    static const Expression platformOnly(uR"((?i)^(gpt-4|o\d))");
    return BrainConfig::subscription(model.contains(platformOnly) ? u"gpt-5.6-luna"_s : model);
}

BrainConfig BrainConfig::of(const OrchestratorBrainScope::Snapshot &brain, const QString &modelOverride)
{
    BrainConfig config{.provider = brain.provider,
                       .model = (modelOverride.isEmpty() ? brain.model() : modelOverride).trimmed()};
    switch (brain.provider) {
    case LLMProvider::OpenAI: return openAI(config.model);
    case LLMProvider::Local:
        config.baseURL = BrillhavenSettings::normalizeLocalBaseURL(brain.localBaseURL);
        config.bearer = brain.localAPIKey.trimmed();
        config.isLocal = true;
        break;
    case LLMProvider::Grok:
        config.baseURL = ProviderAddresses::current().xAI;
        if (const auto signIn = GrokQuotaFetcher::parseCredentials(CredentialFiles::read(grokAuthFile())))
            config.bearer = signIn->accessToken;
        break;
    case LLMProvider::Claude:
        config.transport = AnthropicMessages;
        config.baseURL = ProviderAddresses::current().anthropic;
        if (const auto credential = ClaudeCredentialStore::credential())
            config.bearer = credential->key;
        break;
    case LLMProvider::AppleFoundation:
        config.transport = OnDevice;
        config.isLocal = true;
        break;
    case LLMProvider::Nim:
        config.baseURL = BrillhavenSettings::normalizeNimBaseURL(brain.nimBaseURL);
        config.bearer = brain.nimAPIKey;
        config.isLocal = BrillhavenSettings::isNimLocalHost(config.baseURL);
        break;
    }
    return config;
}

QCoro::Task<BrainConfig> BrainConfig::freshOf(OrchestratorBrainScope::Snapshot brain, QString modelOverride)
{
    using enum LLMProvider;
    if (brain.provider == Local || brain.provider == Nim || brain.provider == AppleFoundation)
        co_return of(brain, modelOverride); // they have no file
    co_return co_await Background::ResultOf([brain, modelOverride] { return of(brain, modelOverride); });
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

QString BrainConfig::providerName() const
{
    return transport == Subscription ? u"codex"_s : Cases::rawValue(provider);
}

QString BrainConfig::missingCredential() const
{
    if (!bearer.isEmpty() || isLocal)
        return {};
    if (transport == Subscription)
        return u"No Codex login — Sign in with ChatGPT for Sol/Spark"_s;
    if (provider == LLMProvider::Grok)
        return u"No Grok login — run `grok login`"_s;
    if (provider == LLMProvider::Nim)
        return u"NVIDIA NIM needs an API key (build.nvidia.com) or the NVIDIA_API_KEY environment variable"_s;
    if (provider == LLMProvider::Claude)
        return u"Anthropic accepts the Claude CLI sign-in only in its own apps — use an API key in Settings → Brain → Claude"_s;
    return u"No OpenAI key — set API key or sign in for cloud brain"_s;
}

Http::Request BrainConfig::request(QStringView path, std::chrono::milliseconds limit) const
{
    const QString base = baseURL.endsWith(u'/') ? baseURL.chopped(1) : baseURL;
    Http::Request request{.url = QUrl(base + path.toString()), .limit = limit};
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

QCoro::Task<BrainConfig> withFreshSignIn(BrainConfig config, std::stop_token stop)
{
    if (config.transport == BrainConfig::Subscription) {
        const auto token = co_await APIKeyStore::oauthAccessToken(APIKeyStore::Refresh::WhenDue, stop);
        config.bearer = token.value_or(QString());
    }
    co_return config;
}

#include "Voice/Credentials/APIKeyStore.h"

#include "Platform/Background.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/ProviderCLIModelCatalog.h"
#include "Voice/Credentials/KeyFile.h"

using namespace Qt::StringLiterals;

static constexpr KeyFile keyFile{u"OPENAI_API_KEY", u"openai.env"};

APIKeyStore::AuthStatus APIKeyStore::authStatus()
{
    if (const auto key = keyFile.keyFromEnvironment())
        return {AuthStatus::EnvironmentKey, u"API key from environment (%1)"_s.arg(KeyFile::masked(*key))};
    if (const auto key = keyFile.savedKey())
        return {AuthStatus::SavedKey, u"API key saved (%1)"_s.arg(KeyFile::masked(*key))};
    if (oauthAccessToken())
        return {AuthStatus::SignIn, u"ChatGPT / Codex OAuth"_s};
    return {AuthStatus::None, u"Not signed in — add an API key or ChatGPT login"_s};
}

std::optional<QString> APIKeyStore::openAIAPIKey()
{
    return keyFile.key();
}

CredentialOutcome APIKeyStore::saveAPIKey(const QString &typed)
{
    const QString key = KeyFile::pasted(typed);
    if (key.isEmpty())
        return CredentialFailure{u"API key was empty."_s};
    if (key.startsWith("sk-or-"_L1) || key.startsWith("sk-ant-"_L1))
        return CredentialFailure{u"This is another provider's key. Choose that provider, and enter it there."_s};
    if (!key.startsWith("sk-"_L1) || !KeyFile::isOneWord(key))
        return CredentialFailure{u"That does not look like an OpenAI API key (expected sk-…)."_s};
    if (!keyFile.save(key))
        return CredentialFailure{u"Could not save the OpenAI API key."_s};
    return u"API key saved (%1)."_s.arg(KeyFile::masked(key));
}

bool APIKeyStore::clearAPIKey()
{
    return keyFile.clear();
}

bool APIKeyStore::shouldUseCodexSubscriptionTransport(const QString &model)
{
    // With both credentials or with neither, the model decides.
    const bool isSignedIn = oauthAccessToken().has_value();
    return isSignedIn == openAIAPIKey().has_value() ? BrillhavenSettings::isCodexSubscriptionModel(model) : isSignedIn;
}

QCoro::Task<CredentialOutcome> APIKeyStore::testConnection(std::stop_token stop)
{
    const AuthStatus status = co_await Background::ResultOf(authStatus);
    if (stop.stop_requested())
        co_return CredentialFailure();
    if (status.kind == AuthStatus::None)
        co_return CredentialFailure{status.label};

    const BrainConfig stored =
        status.kind == AuthStatus::SignIn ? BrainConfig::subscription({}) : BrainConfig::openAIPlatform({});
    const BrainConfig brain = co_await withFreshSignIn(stored, stop);
    const auto models = co_await ProviderCLIModelCatalog::listing(brain, std::chrono::seconds(12), stop);
    if (!models)
        co_return CredentialFailure{u"OpenAI test failed — "_s + models.error().sentence};
    co_return u"Connected to OpenAI · "_s + status.label;
}

#include "Voice/Credentials/ClaudeCredentialStore.h"

#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Quota/QuotaLoginLauncher.h"
#include "Quota/TerminalLoginOpener.h"
#include "Settings/BrainSettings.h"
#include "Settings/CodingAgent.h"
#include "Voice/Credentials/CredentialFiles.h"
#include "Voice/Credentials/KeyFile.h"

using namespace Qt::StringLiterals;

static constexpr KeyFile keyFile{u"ANTHROPIC_API_KEY", u"anthropic.env"};

static bool isToolSignedIn()
{
    if (!qEnvironmentVariable("CLAUDE_CODE_OAUTH_TOKEN").trimmed().isEmpty())
        return true;

    const Platform &platform = Platform::current();
    const QString folder = CodingAgents::folder(LiveAgentKind::Claude, platform.folders.home);
    const QByteArray content = CredentialFiles::read(folder + "/.credentials.json"_L1);
    const QJsonValue signIn = Json::parse(content)["claudeAiOauth"_L1];
    const auto expiry = Json::as<double>(signIn["expiresAt"_L1]);
    return !signIn["accessToken"_L1].toString().isEmpty()
        && (!expiry || *expiry > double(platform.clock->now().toMSecsSinceEpoch()));
}

std::optional<ClaudeCredentialStore::Credential> ClaudeCredentialStore::credential()
{
    if (!BrillhavenSettings::llmClaudeUseAPIKey())
        return isToolSignedIn() ? std::optional(Credential{Credential::SignIn}) : std::nullopt;
    const auto key = keyFile.key();
    return key ? std::optional(Credential{Credential::APIKey, *key}) : std::nullopt;
}

QString ClaudeCredentialStore::statusLabel()
{
    const auto found = credential();
    if (!found)
        return u"No usable Claude credentials (missing, expired, or no CLI session on disk)"_s;
    return found->kind == Credential::SignIn ? u"Claude CLI OAuth found — API access unverified"_s
                                             : u"Anthropic API key found — not tested"_s;
}

CredentialOutcome ClaudeCredentialStore::saveAPIKey(const QString &typed)
{
    const QString key = typed.trimmed();
    if (!key.startsWith("sk-ant-"_L1) || !KeyFile::isOneWord(key))
        return CredentialFailure{u"Enter an Anthropic API key beginning sk-ant-."_s};
    if (!keyFile.save(key))
        return CredentialFailure{u"Could not save the Anthropic API key."_s};
    BrillhavenSettings::llmClaudeUseAPIKey.set(true);
    return u"Anthropic API key saved. The API-key toggle now bypasses subscription OAuth."_s;
}

QCoro::Task<CredentialOutcome> ClaudeCredentialStore::beginOAuthLogin()
{
    const bool isConfirmed = co_await QuotaLoginLauncher::confirmConnect(
        u"Connect Claude usage?"_s,
        u"Usage is monitored through the Claude CLI. On Connect, Brillhaven opens Terminal to install the CLI if needed "
        "(`npm i -g --prefix ~/.local @anthropic-ai/claude-code`) and run `claude auth login`, which opens your browser to finish sign-in."_s);
    if (!isConfirmed)
        co_return CredentialFailure{u"Claude connect cancelled."_s};

    const QString tool = co_await QuotaLoginLauncher::resolveCLI(u"claude"_s);
    if (!TerminalLoginOpener::open(QuotaLoginLauncher::claudeLoginBody(tool), u"claude"_s,
                                   u"Brillhaven — sign in with Claude CLI…"_s))
        co_return CredentialFailure{
            u"Could not open Terminal. Run `claude auth login` (install: npm i -g --prefix ~/.local @anthropic-ai/claude-code), "
            "then Recheck here."_s};
    if (tool.isEmpty())
        co_return u"Opened Terminal — installing the Claude CLI, then `claude auth login` opens the browser. "
                  "Then Recheck and Test here."_s;
    co_return u"Opened Terminal for `claude auth login` — it opens the browser to finish sign-in. "
              "Then Recheck and Test here. Subscription API access is not guaranteed."_s;
}

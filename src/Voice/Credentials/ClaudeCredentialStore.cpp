#include "Voice/Credentials/ClaudeCredentialStore.h"

#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Quota/QuotaLoginLauncher.h"
#include "Quota/TerminalLoginOpener.h"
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

bool ClaudeCredentialStore::hasCredential()
{
    return isToolSignedIn() || keyFile.key();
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

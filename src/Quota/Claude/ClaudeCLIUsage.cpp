#include "Quota/Claude/ClaudeCLIUsage.h"

#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Quota/Claude/ClaudeScreen.h"
#include "Quota/QuotaLoginLauncher.h"
#include "Quota/QuotaReading.h"
#include "Quota/ToolRun.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using ClaudeScreen::AuthStatus;

constexpr auto runLimit = 18s;
constexpr auto waitForBothWindows = 1s;

/// Claude Code prefers these to the subscription, and then shows no usage.
constexpr QStringView otherSignIns[] = {u"ANTHROPIC_API_KEY", u"ANTHROPIC_AUTH_TOKEN", u"CLAUDE_CODE_OAUTH_TOKEN"};

static QString probeWorkspace(const QString &home)
{
    return home + "/.brillhaven/claude-usage-probe"_L1;
}

static ChildProcess::Command probeCommand(const QString &tool, const QString &workspace, QProcessEnvironment env)
{
    const QStringList path{Paths::parent(tool), Platform::current().folders.home + "/.local/bin"_L1,
                           u"/opt/homebrew/bin"_s, u"/usr/local/bin"_s, env.value(u"PATH"_s, u"/usr/bin:/bin"_s)};
    for (const QStringView variable : otherSignIns)
        env.remove(variable.toString());
    env.insert(u"PATH"_s, path.join(u':'));
    env.insert(u"TERM"_s, u"xterm-256color"_s);
    return {.program = tool, .folder = workspace, .environment = env};
}

static QCoro::Task<std::optional<AuthStatus>> readAuthStatus(ChildProcess::Command command, std::stop_token stop)
{
    command.arguments = {u"auth"_s, u"status"_s, u"--json"_s};
    ToolRun run(command, PipedProcess::Channel::Terminal);
    const auto status = [&run] { return AuthStatus::parse(ClaudeScreen::text(run.output)); };
    co_await run.until([&status] { return status().has_value(); }, runLimit, stop);
    co_return status();
}

static QCoro::Task<QList<QuotaWindow>> readWindows(ChildProcess::Command command, std::stop_token stop)
{
    command.arguments = {u"/usage"_s, u"--safe-mode"_s, u"--ax-screen-reader"_s, u"--tools"_s, u""_s};
    ToolRun run(command, PipedProcess::Channel::Terminal);
    QList<QuotaWindow> windows;
    bool isTrusted = false;
    const auto hasWindows = [&](qsizetype count) {
        const QString screen = ClaudeScreen::text(run.output);
        if (!isTrusted && ClaudeScreen::asksToTrust(screen, command.folder))
            isTrusted = run.write("y\r");
        windows = ClaudeScreen::parseWindows(screen);
        return windows.size() >= count;
    };
    // The second window may come in a later piece, however long the tool took to start.
    if (co_await run.until(std::bind_front(hasWindows, 1), runLimit, stop) == ToolRun::Ending::Done)
        co_await run.until(std::bind_front(hasWindows, 2), waitForBothWindows, stop);
    co_return windows;
}

static QCoro::Task<QuotaReading::Outcome> probe(QProcessEnvironment env, std::stop_token stop)
{
    const QString tool = co_await QuotaLoginLauncher::resolveCLI(u"claude"_s, stop);
    if (stop.stop_requested())
        co_return QuotaReading::stopped;
    if (tool.isEmpty())
        co_return QuotaFetchError{QuotaFetchError::BinaryNotFound,
                                  u"Claude: CLI missing — install Claude Code and login"_s};

    const ProviderQuota unavailable{.error = u"Claude: CLI usage unavailable — Retry; check `/usage` in Claude Code"_s};
    // Without links, as the tool will name it.
    const QString workspace =
        co_await Background::ResultOf([folder = QDir(probeWorkspace(Platform::current().folders.home))] {
            return folder.mkpath(u"."_s) ? folder.canonicalPath() : QString();
        });
    if (workspace.isEmpty() || stop.stop_requested())
        co_return unavailable;
    const ChildProcess::Command command = probeCommand(tool, workspace, env);

    const auto status = co_await readAuthStatus(command, stop);
    if (!status || stop.stop_requested())
        co_return unavailable;
    const bool hasOtherSignIn =
        std::ranges::any_of(otherSignIns, [&env](QStringView variable) { return env.contains(variable.toString()); });
    if (!status->loggedIn && !hasOtherSignIn)
        co_return ProviderQuota{.error = u"Claude: not logged in — run `claude auth login`"_s};
    const auto identity = QuotaReading::identity(status->email, status->subscriptionType);
    if (status->authMethod != u"claude.ai"_s)
        co_return ProviderQuota{.identity = identity,
                                .error = u"Claude: CLI account has no subscription usage windows"_s};

    const QList<QuotaWindow> windows = co_await readWindows(command, stop);
    if (windows.isEmpty())
        co_return unavailable;
    co_return ProviderQuota{.identity = identity.value_or(u"Claude CLI"_s), .windows = windows};
}

QCoro::Task<ProviderQuota> ClaudeCLIUsage::fetch(QProcessEnvironment env, std::stop_token stop)
{
    return QuotaReading::record(QuotaProvider::Claude, probe(std::move(env), stop), stop);
}

bool ClaudeCLIUsage::isProbeWorkspace(const QString &path, const QString &home)
{
    const QString folder = Paths::standardized(path, home), workspace = probeWorkspace(home);
    // The tool names it without the links that may lead to the home folder.
    return folder == workspace || (folder.endsWith(probeWorkspace({})) && folder == QDir(workspace).canonicalPath());
}

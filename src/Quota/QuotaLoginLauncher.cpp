#include "Quota/QuotaLoginLauncher.h"

#include "Platform/Alerts.h"
#include "Platform/ChildProcess.h"
#include "Platform/Pasteboard.h"
#include "Platform/Platform.h"
#include "Platform/ShellWord.h"
#include "Quota/TerminalLoginOpener.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

static QString loginBody(const QString &resolvedPath, const QString &toolName, const QString &arguments,
                         const QString &package)
{
    if (!resolvedPath.isEmpty())
        return ShellWord::quoted(resolvedPath) + u' ' + arguments;
    return u"if command -v %1 >/dev/null 2>&1; then %1 %2; "
           "elif command -v npm >/dev/null 2>&1; then echo 'Installing %3 CLI…'; npm i -g %4 && %1 %2; "
           "else echo '%3 CLI not found and npm is missing. Install Node.js (https://nodejs.org), "
           "then run: npm i -g %4 && %1 %2'; fi"_s.arg(toolName.toLower(), arguments, toolName, package);
}

QCoro::Task<QString> QuotaLoginLauncher::begin(QuotaProvider provider)
{
    co_return u"Connecting %1 usage isn't available yet."_s.arg(displayName(provider));
}

QString QuotaLoginLauncher::copyLoginHint(QuotaProvider provider)
{
    Pasteboard &pasteboard = *Platform::current().pasteboard;
    if (provider == QuotaProvider::Cursor) {
        pasteboard.setText(reauthURL(provider).toString());
        return u"Copied Cursor dashboard link — sign in there (or in the Cursor app), then Retry usage."_s;
    }
    const QString command = rawValue(provider) + (provider == QuotaProvider::Claude ? " auth login"_L1 : " login"_L1);
    pasteboard.setText(command);
    return u"Copied `%1` — paste it in Terminal, finish sign-in, then Retry usage."_s.arg(command);
}

QCoro::Task<QString> QuotaLoginLauncher::resolveCLI(QString name)
{
    if (const QString path = ChildProcess::find(name); !path.isEmpty())
        co_return path;

    const ChildProcess::Command lookup{.program = TerminalLoginOpener::loginShell(),
                                       .arguments = {u"-l"_s, u"-c"_s, uR"(command -v "$0")"_s, name},
                                       .limit = std::chrono::seconds(5)};
    const auto finished = co_await ChildProcess::run(lookup);
    if (!finished || finished->exitCode != 0)
        co_return QString();
    // A profile may print a greeting first.
    const QFileInfo tool(QString::fromUtf8(finished->output).trimmed().section(u'\n', -1));
    co_return tool.isAbsolute() && tool.isFile() && tool.isExecutable() ? tool.filePath() : QString();
}

QCoro::Task<bool> QuotaLoginLauncher::confirmConnect(QString title, QString message)
{
    const auto chosen = co_await Platform::current().alerts->ask({title, message, {u"Connect"_s, u"Cancel"_s}});
    co_return chosen == 0;
}

QCoro::Task<bool> QuotaLoginLauncher::confirmCodexConnect()
{
    return confirmConnect(
        u"Connect Codex usage?"_s,
        u"Usage is monitored through the Codex CLI (Brillhaven reads the local session in "
        "~/.codex/auth.json). On Connect, Brillhaven opens Terminal to install the CLI if needed "
        "(`npm i -g @openai/codex`) and run `codex login`, which opens your browser to finish sign-in "
        "with ChatGPT."_s);
}

QString QuotaLoginLauncher::codexLoginBody(const QString &resolvedPath)
{
    return loginBody(resolvedPath, u"Codex"_s, u"login"_s, u"@openai/codex"_s);
}

QString QuotaLoginLauncher::claudeLoginBody(const QString &resolvedPath)
{
    return loginBody(resolvedPath, u"Claude"_s, u"auth login"_s, u"@anthropic-ai/claude-code"_s);
}

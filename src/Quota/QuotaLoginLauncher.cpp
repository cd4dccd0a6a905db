/*
 * Helps the user to sign in to a provider's tool, so that its usage can be read. For Codex and
 * Grok, `begin` asks for consent, looks for the tool, builds a shell command and opens it in
 * Terminal; if that fails, the short command goes to the pasteboard. Cursor has no such command:
 * its app is opened, or else its dashboard. Each way ends in a sentence that tells the user what
 * happened and what to do next.
 */
#include "Quota/QuotaLoginLauncher.h"

#include "Platform/Background.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Children/ShellWord.h"
#include "Platform/Facilities/Alerts.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Quota/TerminalLoginOpener.h"
#include "Settings/QuotaSettings.h"

using namespace Qt::StringLiterals;

// Builds the shell command for a tool that npm can install. A path found earlier is used directly;
// otherwise the script looks for the tool itself when it runs.
static QString loginBody(const QString &resolvedPath, const QString &toolName, const QString &arguments,
                         const QString &package)
{
    if (!resolvedPath.isEmpty())
        return ShellWord::quoted(resolvedPath) + u' ' + arguments;
    // With "Codex" and "login" this tries `codex login`, then an npm install into ~/.local
    // followed by a login through the full path, since that folder may not be in PATH. The last
    // branch ends in `false` so that the command counts as failed.
    return u"if command -v %1 >/dev/null 2>&1; then %1 %2; "
           "elif command -v npm >/dev/null 2>&1; then echo 'Installing %3 CLI…'; npm i -g --prefix ~/.local %4 && ~/.local/bin/%1 %2; "
           "else echo '%3 CLI not found and npm is missing. Install Node.js (https://nodejs.org), "
           "then run: npm i -g --prefix ~/.local %4 && ~/.local/bin/%1 %2'; false; fi"_s.arg(
               toolName.toLower(), arguments, toolName, package);
}

static QCoro::Task<bool> confirmGrokConnect()
{
    return QuotaLoginLauncher::confirmConnect(
        u"Connect Grok usage?"_s,
        u"Usage is monitored through the Grok CLI (Brillhaven reads the local session in ~/.grok/auth.json). On Connect, "
        "Brillhaven opens Terminal to install it if needed (`curl -fsSL %1`, run only if you say yes there) and run "
        "`grok login`, which opens your browser to finish sign-in."_s.arg(BrillhavenSettings::grokInstallScript()));
}

static QString openedTerminal(QuotaProvider provider)
{
    return u"Opened Terminal — installing %1 if needed, then `%2 login` opens the browser. Finish sign-in, then Retry "
           "usage."_s.arg(displayName(provider), rawValue(provider));
}

static QCoro::Task<QString> beginCodex()
{
    // Nothing is looked up, opened or copied before the user agrees.
    if (!co_await QuotaLoginLauncher::confirmCodexConnect())
        co_return u"Codex connect cancelled."_s;
    const QString command = QuotaLoginLauncher::codexLoginBody(co_await QuotaLoginLauncher::resolveCLI(u"codex"_s));
    if (TerminalLoginOpener::open(command, u"codex"_s, u"Brillhaven — ChatGPT / Codex sign-in…"_s))
        co_return openedTerminal(QuotaProvider::Codex);
    // The bare command is copied rather than the whole script, so the sentence below has to say
    // how to install the tool.
    Platform::current().pasteboard->setText(u"codex login"_s);
    co_return u"Could not open Terminal — `codex login` copied (install first: npm i -g --prefix ~/.local @openai/codex). Paste in a "
              "terminal, finish the browser sign-in, then Retry usage."_s;
}

static QCoro::Task<QString> beginGrok()
{
    if (!co_await confirmGrokConnect())
        co_return u"Grok connect cancelled."_s;
    // An empty path is fine here: `grokLoginBody` then adds the installation.
    const QString command = QuotaLoginLauncher::grokLoginBody(co_await QuotaLoginLauncher::resolveCLI(u"grok"_s));
    if (TerminalLoginOpener::open(command, u"grok"_s, u"Brillhaven — Grok sign-in…"_s))
        co_return openedTerminal(QuotaProvider::Grok);
    Platform::current().pasteboard->setText(u"grok login"_s);
    co_return u"Could not open Terminal — `grok login` copied (install first: curl -fsSL %1 | bash). Paste it in a "
              "terminal, finish the browser sign-in, then Retry usage."_s.arg(BrillhavenSettings::grokInstallScript());
}

static QCoro::Task<QString> beginCursor()
{
    const bool hasOpenedEditor = co_await QuotaLoginLauncher::openCursor();
    // Copied whether or not the app opened, as each of the sentences below mentions the link or is
    // the copy's own.
    const QString copied = QuotaLoginLauncher::copyLoginHint(QuotaProvider::Cursor);
    if (hasOpenedEditor)
        co_return u"Opened Cursor — sign in (avatar menu), then Retry usage. Dashboard link copied as backup."_s;
    if (Platform::current().opener->open(reauthURL(QuotaProvider::Cursor)))
        co_return u"Cursor app not found — opened the dashboard instead (link copied). Sign in, then Retry usage."_s;
    co_return copied;
}

QCoro::Task<QString> QuotaLoginLauncher::begin(QuotaProvider provider)
{
    // Claude must not come here: the choice below knows Cursor and Grok and takes anything else
    // for Codex.
    Q_ASSERT(provider != QuotaProvider::Claude);
    if (provider == QuotaProvider::Cursor)
        return beginCursor();
    return provider == QuotaProvider::Grok ? beginGrok() : beginCodex();
}

QCoro::Task<bool> QuotaLoginLauncher::openCursor()
{
    // Has to come before the app is opened, hence ahead of the background work.
    KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForPress);
    Applications &applications = *Platform::current().applications;
    // Holds a reference, so the platform's `Applications` must outlive the background work.
    co_return co_await Background::ResultOf([&applications] {
        const QString editor = u"com.todesktop.230313mzl4w4u92"_s;
        const auto running = applications.firstRunning(editor);
        // A running editor is brought forward. If none runs, or activating it fails, it is
        // launched.
        return (running && applications.activate(running->pid)) || applications.launch(editor);
    });
}

// Overwrites the pasteboard and returns the sentence that says so.
QString QuotaLoginLauncher::copyLoginHint(QuotaProvider provider)
{
    Pasteboard &pasteboard = *Platform::current().pasteboard;
    if (provider == QuotaProvider::Cursor) {
        pasteboard.setText(reauthURL(provider).toString());
        return u"Copied Cursor dashboard link — sign in there (or in the Cursor app), then Retry usage."_s;
    }
    // Gives "grok login" or "codex login", but "claude auth login".
    const QString command = rawValue(provider) + (provider == QuotaProvider::Claude ? " auth login"_L1 : " login"_L1);
    pasteboard.setText(command);
    return u"Copied `%1` — paste it in Terminal, finish sign-in, then Retry usage."_s.arg(command);
}

// Looks for the tool twice: first directly, off the calling thread, then through the user's login
// shell, whose profile may extend PATH. An empty string means that it wasn't found, that the shell
// failed or took too long, or that the caller asked to stop.
QCoro::Task<QString> QuotaLoginLauncher::resolveCLI(QString name, std::stop_token stop)
{
    const auto [path, shell] = co_await Background::ResultOf(
        [name] { return std::pair(ChildProcess::find(name), TerminalLoginOpener::loginShell()); });
    if (!path.isEmpty() || stop.stop_requested())
        co_return path;

    // The shell's own tests, so that nothing is left to look up here.
    const QString line = uR"(tool=$(command -v "$0") && test -f "$tool" -a -x "$tool" && printf '\n%s' "$tool")"_s;
    // The argument after the `-c` script becomes its `$0`, so the name reaches the shell as data
    // and needs no quoting. `-l` makes it read the profile, and the limit keeps a slow profile
    // from holding up the sign-in.
    const ChildProcess::Command lookup{
        .program = shell, .arguments = {u"-l"_s, u"-c"_s, line, name}, .limit = std::chrono::seconds(5)};
    const auto finished = co_await ChildProcess::run(lookup, stop);
    if (!finished || finished->exitCode != 0)
        co_return QString();
    // The script prints a line break before the path, so "Welcome" followed by "/opt/bin/grok"
    // still gives the path alone.
    const QString tool = QString::fromUtf8(finished->output).section(u'\n', -1); // a profile may print a greeting first
    // Anything but an absolute path is dropped, as it would depend on the working directory.
    co_return tool.startsWith(u'/') ? tool : QString();
}

// Takes its strings by value: callers such as `confirmCodexConnect` hand over temporaries that are
// gone while the question is still open.
QCoro::Task<bool> QuotaLoginLauncher::confirmConnect(QString title, QString message)
{
    // The answer is the position of the button: 0 is "Connect", and anything else counts as a
    // refusal.
    const auto chosen = co_await Platform::current().alerts->ask({title, message, {u"Connect"_s, u"Cancel"_s}});
    // Noted on consent alone, as a cancelled question opens nothing.
    if (chosen == 0)
        KeyFocus::shared().noteRequest();
    co_return chosen == 0;
}

QCoro::Task<bool> QuotaLoginLauncher::confirmCodexConnect()
{
    return confirmConnect(
        u"Connect Codex usage?"_s,
        u"Usage is monitored through the Codex CLI (Brillhaven reads the local session in "
        "~/.codex/auth.json). On Connect, Brillhaven opens Terminal to install the CLI if needed "
        "(`npm i -g --prefix ~/.local @openai/codex`) and run `codex login`, which opens your browser to finish sign-in "
        "with ChatGPT."_s);
}

QString QuotaLoginLauncher::codexLoginBody(const QString &resolvedPath)
{
    return loginBody(resolvedPath, u"Codex"_s, u"login"_s, u"@openai/codex"_s);
}

// Claude's command has two words, which is why `loginBody` takes the arguments apart from the
// tool's name.
QString QuotaLoginLauncher::claudeLoginBody(const QString &resolvedPath)
{
    return loginBody(resolvedPath, u"Claude"_s, u"auth login"_s, u"@anthropic-ai/claude-code"_s);
}

// Unlike the npm tools, Grok comes with an install script. It is downloaded to a temporary file,
// and its address and place are printed before the question. Only "y" or "yes", with a small or
// capital Y, runs it; the login follows if the installation succeeds, and the file is removed
// either way.
QString QuotaLoginLauncher::grokLoginBody(const QString &resolvedPath)
{
    if (!resolvedPath.isEmpty())
        return ShellWord::quoted(resolvedPath) + " login"_L1;
    // The install script runs only when all of it has come, and the user has had the chance to read it.
    return uR"(if command -v grok >/dev/null 2>&1; then grok login; else echo 'Installing Grok CLI…'; )"
           R"(address=%1; script=$(mktemp) && curl -fsSL --proto '=https' -o "$script" --url "$address" && )"
           R"(printf 'Downloaded %s to %s\nRun it? [y/N] ' "$address" "$script" && read -r answer && )"
           R"(case $answer in [yY] | [yY]es) bash "$script" && ~/.grok/bin/grok login ;; esac; rm -f "$script"; fi)"_s
               .arg(ShellWord::quoted(BrillhavenSettings::grokInstallScript()));
}

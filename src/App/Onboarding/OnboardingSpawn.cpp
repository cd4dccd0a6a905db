#include "App/Onboarding/OnboardingSpawn.h"

#include "Platform/Background.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Quota/TerminalLoginOpener.h"
#include "Sessions/Launch/AgentLauncher.h"

using namespace Qt::StringLiterals;
using OnboardingSpawn::Outcome;

static const QString ghosttyIdentifier = u"com.github.ghostty"_s;

static Outcome outcomeOf(MacActionResult result, const QString &advice = {})
{
    result.evidence.clear(); // the evidence is for language models
    return {result.status == MacActionResult::Status::Ok, result.toolLine() + advice};
}

/// For terminals whose window closes when the command ends, before the user can read its output.
static QString waitingForEnter(const QString &command)
{
    return command + "; read -r x"_L1;
}

/// None if Ghostty is not installed. The command's own end is not awaited.
static std::optional<Outcome> startGhostty(const QString &command)
{
    const bool isInstalled = !Platform::current().applications->installed(ghosttyIdentifier).isEmpty();
    // Not by the command of its menu entry, which may begin with a wrapper that would take the arguments for its own.
    const QString program = isInstalled ? ChildProcess::find(u"ghostty"_s) : QString();
    if (program.isEmpty())
        return {};
    if (!ChildProcess::startDetached(program,
                                     {u"-e"_s, TerminalLoginOpener::loginShell(), u"-lc"_s, waitingForEnter(command)}))
        return Outcome{false, u"FAILED: could not open Ghostty — %1 did not start."_s.arg(program)};
    return Outcome{true, u"OK: launch request sent to Ghostty for `%1`. Check the terminal output."_s.arg(command)};
}

static QCoro::Task<Outcome> launchGhostty(QString command)
{
    const auto result = co_await Background::ResultOf([command] { return startGhostty(command); });
    if (result)
        co_return *result;
    co_return outcomeOf(co_await MacAppLauncher::openTerminal({}, command));
}

static QCoro::Task<Outcome> launchTmux(QString command)
{
    const QString line = u"tmux new -A -s brillhaven '%1'"_s;
    co_return outcomeOf(
        co_await MacAppLauncher::openTerminalWithOrder({}, line.arg(command), line.arg(waitingForEnter(command))));
}

static QCoro::Task<Outcome> launchEditor(OnboardingSpawnRecipe recipe)
{
    if (!recipe.appName.contains("cursor"_L1, Qt::CaseInsensitive)) {
        const QString nameInMenu = recipe.appName == "VS Code"_L1 ? u"Visual Studio Code"_s : recipe.appName;
        const MacActionResult result = co_await MacAppLauncher::openApp(nameInMenu);
        co_return outcomeOf(result, " Then run: "_L1 + recipe.command);
    }
    const MacActionResult result =
        co_await MacAppLauncher::openCursorWorkspace(Platform::current().folders.home, MacAppLauncher::NewWindow::Yes);
    co_await MacAppLauncher::openApp(u"Cursor"_s);
    co_return outcomeOf(result, " Agent CLI to run in that workspace: "_L1 + recipe.command);
}

QCoro::Task<Outcome> OnboardingSpawn::defaultSpawn(OnboardingSpawnRecipe recipe)
{
    if (recipe.isIDE)
        co_return co_await launchEditor(recipe);

    const QString name = recipe.appName.toLower();
    if (name.contains("ghostty"_L1))
        co_return co_await launchGhostty(recipe.command);
    if (name.contains("cmux"_L1))
        co_return Outcome{false, u"FAILED: cmux is not installed."_s}; // there is none for this system
    if (name.contains("tmux"_L1))
        co_return co_await launchTmux(recipe.command);

    const MacActionResult result = co_await MacAppLauncher::openTerminal({}, recipe.command);
    if (Text::containsAny(name, {u"iterm", u"warp"}))
        co_return outcomeOf(result,
                            u" Used Terminal to run the command (no scripted run for %1)."_s.arg(recipe.appName));
    co_return outcomeOf(result);
}

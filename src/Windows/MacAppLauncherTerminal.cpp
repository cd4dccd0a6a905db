/*
 * Opens a terminal, with a command and a folder if wanted, and words what came of it. `openAndRun`
 * checks the folder, asks the terminal to open, and has `outcome` build the result from an
 * `Opening` and a snapshot of what is in front. If the command can't be run, `fallBack` may offer
 * a bare terminal instead. The evidence "via" keeps the two cases apart, and `hasRun` reads it
 * afterwards.
 */
#include "Windows/MacAppLauncher.h"

#include "Desktop/MacActionVerifier.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/RemoteFolders.h"
#include "Platform/Text.h"
#include "Windows/ApplicationOpening.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace MacAppLauncher;

using Status = MacActionResult::Status;

namespace {

// These are the values of "via". `hasRun` compares with `bare`, so the two must stay different.
constexpr QLatin1StringView scripted("terminal");
constexpr QLatin1StringView bare("fallback");

// What the result may tell. `command` is the text fit to be shown; the line that the terminal
// really ran, with its preparation or the user's words, stays out of it.
struct Opening
{
    QString folder;
    QString command;
    QString sentence;
    bool isScripted; ///< otherwise Terminal was only launched, and nothing ran
    bool isInFront; ///< this very window is known to be in front
};

} // namespace

static QString clippedCommand(const QString &command)
{
    return Text::clipped(command, 48, 45);
}

static QString atFolder(const QString &folder)
{
    return folder.isEmpty() ? QString() : " at "_L1 + folder;
}

// Empty both for a blank `cwd` and for a folder that isn't there; `openAndRun` tells these apart
// by looking at `cwd` again. If the look brings no answer, the folder counts as missing.
static QString existingFolder(const QString &cwd)
{
    const QString folder = Paths::expandingTilde(cwd, Platform::current().folders.home);
    const bool isThere = !cwd.trimmed().isEmpty()
        && RemoteFolders::look(folder, [folder] { return QFileInfo(folder).isDir(); }).value_or(false);
    return isThere ? folder : QString();
}

static MacActionResult outcome(const Opening &opening, MacActionResult::Evidence evidence)
{
    const bool isInFront =
        opening.isInFront || Text::isAmong(evidence[u"frontmostBundle"_s], MacActionVerifier::terminalBundles);
    if (!opening.folder.isEmpty())
        evidence.insert(u"cwd"_s, opening.folder);
    if (!opening.command.isEmpty())
        evidence.insert(u"command"_s, clippedCommand(opening.command));
    evidence.insert(u"via"_s, opening.isScripted ? scripted : bare);

    MacActionResult result{Status::Ok, actionName(opening.command), opening.sentence, evidence};
    const bool isGrok = result.action == "open_grok"_L1;
    // The order matters: a terminal that isn't in front is reported as such before anything about
    // Grok. An ordinary command that didn't run in a bare terminal in front keeps `Ok`, and only
    // its sentence and "via" say so.
    if (!isInFront) {
        result.status = Status::Partial;
        const QString front = evidence[u"frontmostName"_s];
        result.detail += front == u'?' ? u" Whether it is in front isn't known."_s // as under Wayland
                                       : u" Terminal not frontmost (%1)."_s.arg(front);
        result.recovery =
            isGrok ? u"Focus Terminal and run `grok`, or ask open_grok again"_s : u"Focus Terminal or ask again"_s;
    } else if (isGrok && !opening.isScripted) {
        result.status = Status::Partial;
        result.detail += u" Bare shell may be open — Grok command did not auto-run."_s;
        result.recovery = u"Type `grok` in that Terminal, or install grok on PATH"_s;
    } else if (isGrok) {
        result.detail = u"Opened Grok CLI in Terminal%1. %2"_s.arg(atFolder(opening.folder), opening.sentence);
    } else if (opening.command.isEmpty()) {
        result.detail += u"\nBare shell only — for Grok CLI use open_grok."_s; // the user is told the first line
    }
    return result;
}

static MacActionResult notOpened(const QString &command)
{
    return MacActionResult::failed(actionName(command), u"Could not open Terminal."_s);
}

static MacActionResult fallBack(const QString &folder, const QString &command)
{
    const MacActionResult launched = launch(u"com.apple.Terminal"_s, u"Terminal"_s);
    if (launched.status != Status::Ok)
        return notOpened(command);
    // Follows the sentence of `launch`, as in "Opened Terminal. (could not auto-run `ls` — type it
    // manually)." The command isn't clipped here, because the user has to type all of it.
    const QString notRun =
        command.isEmpty() ? QString() : u" (could not auto-run `%1` — type it manually)."_s.arg(command);
    return outcome({folder, command, launched.detail + notRun, false, false}, MacActionVerifier::snapshot());
}

/// If the command can't be run, an empty terminal still helps, as long as the user can type the command there.
enum class MayBeBare { No, Yes };

// `line` is what the terminal runs, while `command` is what results and the log name. They differ
// when there is a preparation or an order, so `line` must not get into any text.
static QCoro::Task<MacActionResult> openAndRun(QString cwd, QString command, QString line, MayBeBare mayBeBare,
                                               std::stop_token stop)
{
    const Clock::Duration t0 = now();
    const QString folder = co_await Background::ResultOf([cwd] { return existingFolder(cwd); });
    // The stop may have come during the look at the folder. From here on the terminal gets the
    // token itself.
    if (stop.stop_requested())
        co_return MacActionResult::failed(actionName(command), u"Stopped."_s);
    // True for "~/gone" if that doesn't exist, but not for a blank `cwd`, which asks for no
    // folder. An ordinary command is then refused, as it could do harm elsewhere; an agent or an
    // empty terminal opens anyway, and the sentence tells where.
    const bool isElsewhere = folder.isEmpty() && !cwd.trimmed().isEmpty();
    if (isElsewhere && !command.isEmpty() && actionName(command) == "open_terminal"_L1) { // such as "rm -rf build"
        co_return MacActionResult::failed(actionName(command),
                                          u"There is no folder %1, so nothing was run."_s.arg(cwd.trimmed()));
    }
    const Terminals::Opened window = co_await Platform::current().terminals->open(folder, line, stop);
    // Only a window that didn't open counts as stopped. One that opened before the stop is
    // reported like any other.
    if (!window && stop.stop_requested())
        co_return MacActionResult::failed(actionName(command), u"Stopped."_s);

    const MacActionResult result = co_await Background::ResultOf([=] {
        // Without any terminal installed there is nothing to fall back on, so this is told apart
        // from other errors.
        if (!window && window.error() == TerminalNotOpened::NoneInstalled)
            return MacActionResult::failed(actionName(command), u"No terminal program found."_s);
        if (!window)
            return mayBeBare == MayBeBare::Yes ? fallBack(folder, command) : notOpened(command);
        const QString ran = command.isEmpty() ? QString() : u" and ran `%1`"_s.arg(clippedCommand(command));
        const QString elsewhere =
            isElsewhere ? u" There is no folder %1, so it began in the home folder."_s.arg(cwd.trimmed()) : QString();
        // All three parts are filled in at once, so a "%1" within the command stays as it is. With
        // a folder "/srv/a" and the command "ls" this gives "Opened Terminal at /srv/a and ran
        // `ls`."
        return outcome({folder, command, u"Opened Terminal%1%2.%3"_s.arg(atFolder(folder), ran, elsewhere), true,
                        window->isInFront},
                       MacActionVerifier::snapshot());
    });
    co_return finish(result, t0);
}

QCoro::Task<MacActionResult> MacAppLauncher::openTerminal(QString cwd, QString command, QString preparation,
                                                          std::stop_token stop)
{
    // Trimmed first, so that a command of blanks counts as none. Nothing is put between the
    // preparation and the command, so the preparation has to bring its own separator.
    command = command.trimmed();
    return openAndRun(cwd, command, preparation + command, MayBeBare::Yes, std::move(stop));
}

QCoro::Task<MacActionResult> MacAppLauncher::openTerminalWithOrder(QString cwd, QString command,
                                                                   QString commandWithOrder, std::stop_token stop)
{
    // No bare terminal here: the result names only `command`, from which the user couldn't type
    // the whole order.
    return openAndRun(cwd, command, commandWithOrder, MayBeBare::No, std::move(stop));
}

bool MacAppLauncher::hasRun(const MacActionResult &opening)
{
    // `Partial` counts as well, since a command also runs in a terminal behind other windows.
    return (opening.status == Status::Ok || opening.status == Status::Partial)
        && opening.evidence.value(u"via"_s) != bare;
}

/*
 * Detaches terminal tabs, ranks the windows that are open, gives the foremost of them a tile each
 * on one screen, and reports what came of it. The entry point picks the screen and its usable
 * area, then has `arrange` do the work in the background with its own copy of the request.
 * Sessions are tied to windows by process ancestry first and by words in the title second. The
 * order of the steps counts: tabs must be detached before windows are listed, and the list must be
 * ranked before it is cut.
 */
#include "Sessions/Launch/TerminalWindowTiler.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"
#include "Platform/ProcessFamily.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"
#include "Sessions/LiveAgentKind.h"
#include "Windows/Tiling/ManagedWindow.h"
#include "Windows/Tiling/TerminalTabSplitter.h"
#include "Windows/Tiling/TilingLayout.h"

using namespace Qt::StringLiterals;
using TerminalWindowTiler::Request;

namespace {

// Passed negated to `grown`, which shrinks the usable area so that the tiles keep clear of its
// edges.
constexpr double margin = 8;
constexpr qsizetype mostWindows = 12;
// Of nine moved windows the hints list six, then "+3 more".
constexpr qsizetype mostMovedLines = 6;

enum class Scope { Active, All, Sessions };
CASES(Scope, {Active, u"active"}, {All, u"all"}, {Sessions, u"sessions"})

Scope scopeOf(const QString &word)
{
    // Whole words are compared, so " All " gives All, while an empty or unknown word falls through
    // to Active.
    const QString lower = word.trimmed().toLower();
    if (Text::isAmong(lower, {u"all", u"every", u"everything"}))
        return Scope::All;
    return Text::isAmong(lower, {u"sessions", u"agents", u"coding"}) ? Scope::Sessions : Scope::Active;
}

// A window belongs to the terminal, but a session knows the process of its agent. So the parents
// are collected too: for an agent 900 under a shell 800 under a terminal 700, a window owned by
// 700 is recognized.
QSet<int> expandAncestorPIDs(const QList<AgentSession> &sessions, const Processes &processes)
{
    QSet<int> found;
    for (const AgentSession &session : sessions) {
        for (const int pid : ProcessFamily::withAncestors(session.cliPidOrZero(), 24, processes))
            found << pid;
    }
    return found;
}

bool titleNames(const QString &title, const AgentSession &session)
{
    const QString project = session.projectName.toLower();
    // Skipping empty sections makes "/src/lamp/" give "lamp", like the path without the last
    // slash.
    const QString folder = session.cwd.section(u'/', -1, -1, QString::SectionSkipEmpty).toLower();
    // A project "Blue Lamp" is looked for both as "blue lamp" and as "blue-lamp". A folder name of
    // a single letter is left out, since it would occur in nearly every title.
    QStringList words{project, QString(project).replace(u' ', u'-'), folder.size() >= 2 ? folder : QString()};
    words << LiveAgentKinds::queryTokens(LiveAgentKinds::fromSource(session.source));
    return Text::containsAny(title.toLower(), words);
}

/// The most relevant first. Where none belongs to a session, all are taken.
QList<ManagedWindow> discoverWindows(Scope scope, const QList<AgentSession> &sessions, const Platform &platform)
{
    const QSet<int> ancestors = expandAncestorPIDs(sessions, *platform.processes);
    const auto hosts = [&ancestors](const ManagedWindow &each) { return ancestors.contains(each.window.ownerPid); };
    const auto names = [&sessions](const ManagedWindow &each) {
        return std::ranges::any_of(sessions, std::bind_front(titleNames, each.window.title));
    };
    QList<ManagedWindow> all = ManagedWindow::all(*platform.windows, *platform.processes);
    // Hosting a session (10) outweighs a fitting title in a known terminal (5 + 2 = 7), so
    // ancestry beats words. The negated score puts the highest first. Title, program, pid and id
    // break ties, so that the same windows get the same tiles when arranged again.
    stableSort(all, [&](const ManagedWindow &each) {
        const int relevanceScore = 10 * hosts(each) + 5 * names(each) + 2 * each.isKnownTerminal;
        return std::tuple(-relevanceScore, each.window.title.toLower(), each.appName, each.window.ownerPid,
                          each.window.id);
    });
    if (scope == Scope::All)
        return all;

    QList<ManagedWindow> candidates = all;
    // A program that isn't a known terminal stays if it hosts a session, as an editor with a
    // built-in terminal may. Removal keeps the ranking made above.
    candidates.removeIf([&](const ManagedWindow &each) { return !each.isKnownTerminal && !hosts(each); });
    QList<ManagedWindow> related = candidates;
    // Without any ancestors nothing is removed here, as there is no process to judge by.
    related.removeIf([&](const ManagedWindow &each) { return !ancestors.isEmpty() && !hosts(each) && !names(each); });
    // Falls back step by step, from windows of sessions to terminals to everything, so the result
    // is empty only if no window was listed at all.
    return !related.isEmpty() ? related : !candidates.isEmpty() ? candidates : all;
}

// Reads the counts in the report, so these have to be filled in before the call.
QStringList hintsFor(const TerminalArrangeReport &report, const QStringList &movedLines)
{
    const bool isWayland = qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
    QStringList hints;
    // These three exclude each other, and Wayland goes first: there, finding no window doesn't
    // mean that no terminal is open. The hints further down are added independently.
    if (isWayland)
        hints << u"Under Wayland only windows of X11 programs can be found and moved; others stay as they are."_s;
    else if (report.windowsFound == 0)
        hints << u"Open a terminal first."_s;
    else if (report.windowsMoved == 1 && report.windowsFound == 1 && report.tabsDetached() == 0)
        hints << u"Only one window tiled. If sessions are still tabs, say “separate my tabs into different windows”."_s;
    if (report.hasTabsLeft())
        hints << u"Some tabs could not be detached — finish by hand, then arrange again."_s;
    if (!report.windowsFailed.isEmpty())
        hints << u"Some windows refused resize (fullscreen, or tiled by the window manager)."_s;
    hints << movedLines.mid(0, mostMovedLines);
    if (movedLines.size() > mostMovedLines)
        hints << u"• … +%1 more"_s.arg(movedLines.size() - mostMovedLines);
    return hints;
}

/// Names the terminals that run, though none of their windows could be found.
QStringList runningHint(const Platform &platform)
{
    // A program that runs as several processes is named once.
    QStringList names;
    for (const RunningApplication &each : platform.applications->running()) {
        if (Text::isAmong(each.name, {u"Terminal", u"Ghostty", u"Warp"}) && !names.contains(each.name))
            names << each.name;
    }
    if (names.isEmpty())
        return {};
    return {u"Running: %1. Could not list/move windows."_s.arg(names.join(", "_L1))};
}

TerminalArrangeReport arrange(const Request &request, const QRectF &area, const Platform &platform)
{
    const Scope scope = scopeOf(request.scope);
    // The members are initialized in this order, and detaching comes before `discoverWindows` is
    // called, so windows made from tabs are in the list that gets tiled.
    TerminalArrangeReport report{
        .detach = TerminalTabSplitter::detachTabsToWindows(*platform.windows, *platform.processes),
        .layoutRequested = request.layout.trimmed().isEmpty() ? u"auto"_s : request.layout.trimmed(),
        .scope = Cases::rawValue(scope)};
    // If there was nothing to detach though it was asked for, an entry with just a program's name
    // makes the report carry a detach result anyway.
    if (!report.detach && request.detachTabs)
        report.detach = {{{.appName = u"Terminal"_s}}};

    QList<ManagedWindow> windows = discoverWindows(scope, request.sessions, platform);
    // The flag must be set before the list is cut. With 15 windows it is true, and the three least
    // relevant ones stay where they are.
    report.cappedToMax = windows.size() > mostWindows;
    windows = windows.mid(0, mostWindows);
    report.windowsFound = int(windows.size());
    TilingLayout layout = TilingLayouts::parse(request.layout);
    // A layout is resolved for a number of windows, so with none the parsed one is reported as it
    // is.
    if (!windows.isEmpty())
        layout = TilingLayouts::resolved(layout, windows.size());
    report.layoutResolved = Cases::rawValue(layout);

    // Rectangles and windows are matched by position. Both loops below need one rectangle for each
    // window, in the same order.
    QList<QRectF> places = TilingLayouts::tileRects(windows.size(), area, layout);
    QSet<WindowId> placed;
    // All windows are tried once before any is tried again, which gives a slow one the time the
    // others take.
    for (qsizetype index = 0; index < windows.size(); ++index) {
        if (platform.windows->place(windows[index].window.id, places[index]))
            placed << windows[index].window.id;
    }
    QStringList movedLines;
    for (const ManagedWindow &each : std::as_const(windows)) {
        report.appsUsed << each.appName;
        if (each.tabs == ManagedWindow::Tabs::Fixed)
            report.unsupportedDetachApps << each.appName;
        // A window without a title goes by its program's name; "(untitled)" is for when that
        // leaves nothing to show either.
        const QString title = each.window.title.isEmpty() ? each.appName : Text::clippedLine(each.window.title, 48);
        // Taken in every turn, also when no second try is needed; otherwise later windows would
        // get the rectangles of earlier ones.
        const QRectF place = places.takeFirst();
        // A second try, for a window that was slow to leave its full size.
        if (placed.contains(each.window.id) || platform.windows->place(each.window.id, place))
            movedLines << u"• %1: %2"_s.arg(each.appName, title.isEmpty() ? u"(untitled)"_s : title);
        else
            report.windowsFailed << each.appName;
    }
    for (auto each = windows.crbegin(); each != windows.crend(); ++each) // the most relevant one keeps the keyboard
        platform.windows->activate(each->window.id);
    // There is one line for each window that was placed, in the first or the second try, so their
    // number is the count of moved windows.
    report.windowsMoved = int(movedLines.size());
    report.appsUsed.removeDuplicates();
    report.unsupportedDetachApps.removeDuplicates();
    report.hints = hintsFor(report, movedLines) + (windows.isEmpty() ? runningHint(platform) : QStringList());
    return report;
}

// The main screen is the answer if the pointer's position is unknown or lies in none of the
// frames.
Screen targetScreen(const Screens &screens)
{
    const auto pointer = screens.pointer();
    for (const Screen &screen : screens.all()) {
        if (pointer && screen.frame.contains(*pointer))
            return screen;
    }
    return screens.main();
}

} // namespace

// The request is taken by value because a coroutine outlives the call that started it; a reference
// could dangle after the first suspension.
QCoro::Task<TerminalArrangeReport> TerminalWindowTiler::arrangeReport(Request request)
{
    const Platform &platform = Platform::current();
    const Screen screen = targetScreen(*platform.screens);
    const QRectF area = platform.screens->toQt(screen.visibleFrame.grown(-margin));
    auto report =
        co_await Background::ResultOf([request, area, &platform] { return arrange(request, area, platform); });
    // A nameless screen is told by its size, such as "display 1920×1080"; fractions are cut off.
    report.screenName = !screen.name.isEmpty()
        ? screen.name
        : u"display %1×%2"_s.arg(int(screen.frame.width)).arg(int(screen.frame.height));
    co_return report;
}

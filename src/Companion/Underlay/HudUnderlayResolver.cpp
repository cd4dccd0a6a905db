/*
 * Turns the position of the companion's head into a description of the window below. The point and
 * the pixel grid are worked out first; the rest of the lookup runs in the background, because it
 * waits for other programs. A browser window is then filled with its page, any other with its
 * edited file and its session. A second step prepares a browser's page for a turn, rereading it
 * when too little text is known and adding a README or controls where they are needed.
 */
#include "Companion/Underlay/HudUnderlayResolver.h"

#include "Browser/Page/BrowserAXContext.h"
#include "Browser/Page/GitHubReadmeService.h"
#include "Browser/Page/GitHubRepoUnderlayPolicy.h"
#include "Desktop/Page/PageHarvestPolicy.h"
#include "Companion/Underlay/EditedFile.h"
#include "Companion/Underlay/HudUnderlayPolicy.h"
#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopSafetyPolicy.h"
#include "Dictation/Input/InsertTargetPolicy.h"
#include "Platform/Background.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/ProcessFamily.h"
#include "Platform/Text.h"
#include "Sessions/AgentSession.h"
#include "Sessions/Terminals/TerminalTabs.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using HudSurfaceActPolicy::Control;

namespace {

constexpr int mostAncestors = 16;
constexpr qsizetype enoughOfPage = 80;

/// Controls count in pixels; Qt counts in points from each screen's corner.
struct PixelGrid
{
    QPointF corner;
    double scale = 1;

    // The screen is the one that holds the frame's centre. If none does, the default grid leaves
    // coordinates unchanged.
    static PixelGrid around(const Frame &frame)
    {
        const Screens &screens = *Platform::current().screens;
        for (const Screen &screen : screens.all()) {
            if (screen.frame.contains({frame.midX(), frame.midY()}))
                return {screens.toQt(screen.frame).topLeft(), screen.scale};
        }
        return {};
    }
    // Only the distance from the screen's corner is scaled. With the corner at (1920, 0) and a
    // scale of 2, a 400 by 300 place at (2020, 50) becomes 800 by 600 at (2120, 100).
    QRectF pixelsOf(const QRectF &place) const
    {
        return {corner + (place.topLeft() - corner) * scale, place.size() * scale};
    }
};

bool isUsefulTitle(const QString &title, const QString &appName)
{
    return !title.isEmpty() && title.compare(appName, Qt::CaseInsensitive) != 0;
}

/// The window's title. Programs are not asked to expose their controls for this, but those that do may have a better
/// title there.
QString resolveTitle(const DesktopWindow &window, const QRectF &bounds, const QString &appName)
{
    const QString listed = window.title.simplified();
    const Accessibility &accessibility = *Platform::current().accessibility;
    // The controls are asked for only when the listed title is empty or just repeats the
    // application's name.
    const auto application = isUsefulTitle(listed, appName) ? std::nullopt : accessibility.application(window.ownerPid);
    if (!application)
        return listed;
    QList<AccessibleDetails> titled = accessibility.details(accessibility.children(*application));
    titled.removeIf([](const AccessibleDetails &each) { return !each.isShowing || each.title.trimmed().isEmpty(); });
    // A single titled window needs no comparison; among several, the bounds and the listed title
    // decide.
    const auto best = titled.size() == 1 ? 0 : PageHarvestPolicy::windowCovering(titled, bounds, listed);
    const QString title = best ? titled[*best].title.simplified() : QString();
    return isUsefulTitle(title, appName) ? title : listed;
}

HudUnderlayContext describe(const DesktopWindow &window, const QRectF &bounds)
{
    HudUnderlayContext context{.pid = window.ownerPid, .appName = window.ownerName.simplified()};
    for (const RunningApplication &application : Platform::current().applications->withWindows()) {
        if (application.pid == window.ownerPid && !application.bundleIdentifier.isEmpty()) {
            context.appName = application.name;
            context.bundleId = application.bundleIdentifier;
        }
    }
    // The name must be settled before the title, which is judged against it.
    if (context.appName.isEmpty())
        context.appName = context.bundleId.value_or(u"App"_s);
    context.windowTitle = Text::first(resolveTitle(window, bounds, context.appName), PageHarvestPolicy::longestName);
    return context;
}

void addPage(HudUnderlayContext &context, const QRectF &bounds)
{
    const auto page = BrowserAXContext::read(context.pid, bounds, context.windowTitle);
    if (page.title && PageHarvestPolicy::isUsefulBrowserTitle(*page.title, context.appName))
        context.windowTitle = *page.title;
    // The address also serves as the document, so contextLine() and chipLabel() need no special
    // case for browsers.
    context.documentPath = context.browserURL = page.url;
    context.browserVisibleText = page.visibleText;
    context.browserControls = page.controls;
}

// Blocks for as long as the program runs, with a limit of two seconds, so call it only in the
// background. No result and a failing exit code both give an empty string, which
// focusedWorkspace() reads as no workspace.
QString outputOf(const QString &name, const QStringList &arguments)
{
    const auto ended =
        ChildProcess::runBlocking({.program = ChildProcess::find(name), .arguments = arguments, .limit = 2s});
    return ended && ended->exitCode == 0 ? QString::fromUtf8(ended->output).trimmed() : QString();
}

// Needs the title and document to be set already, since matchSession() scores by them. May replace
// the title with the workspace's name and may clear the document.
void addSession(HudUnderlayContext &context, const DesktopWindow &window, const QList<AgentSession> &sessions)
{
    using namespace HudCmuxUnderlayPolicy;
    const Platform &platform = Platform::current();
    // Looks for the window's process among the session's process and its ancestors. This proves
    // the application but not the window, so it counts below only if the application has a single
    // window.
    const auto runsInApp = [&](int pid) {
        return ProcessFamily::withAncestors(pid, mostAncestors + 1, *platform.processes).contains(context.pid);
    };
    const bool isOnlyWindow = std::ranges::count(platform.windows->all(), context.pid, &DesktopWindow::ownerPid) == 1;
    const auto focus = isCmuxApp(context.appName, context.bundleId)
        ? focusedWorkspace(outputOf(u"cmux"_s, {u"tree"_s, u"--all"_s}))
        : std::nullopt;
    if (focus && (!isUsefulTitle(context.windowTitle, context.appName) || context.windowTitle.toLower() == "cmux"_L1))
        context.windowTitle = focus->name;

    // It shows a file, though an agent may run in its terminal panel.
    const bool isEditor = InsertTargetPolicy::looksLikeCodeEditor(context.bundleId.value_or(QString()));
    QList<HudUnderlayPolicy::Session> entries;
    for (const AgentSession &session : sessions) {
        if (session.isSubagent() || session.isPersonaCard())
            continue;
        const int pid = session.cliPid.value_or(0);
        // A terminal names no document, and an agent puts its own name in the title, so often only the process tells.
        const TerminalPlace place = pid > 0 ? platform.terminals->placeIn(window, {pid}) : TerminalPlace::Elsewhere;
        // The session is in this window but not in its active pane. Typing in the window since its
        // terminal was last touched must have gone elsewhere, so another tab is taken to be in
        // front.
        const bool isBehind = place == TerminalPlace::InWindow
            && TerminalTabs::hasTypedSince(window, platform.terminals->untouchedSince({pid}));
        // An editor never counts as running a session, even with an agent in its panel; it can
        // still be linked by its file or title. A session without a process cannot count either.
        const bool runsInWindow = !isEditor && !isBehind
            && (place != TerminalPlace::Elsewhere
                || (pid > 0 && (pid == context.pid || (isOnlyWindow && runsInApp(pid)))));
        // Only the comparison with a focused workspace uses the terminal, so without one no
        // process is started for each session.
        const QString tty =
            focus && pid > 0 ? outputOf(u"ps"_s, {u"-o"_s, u"tty="_s, u"-p"_s, QString::number(pid)}) : QString();
        // the session of the active pane comes first, which wins among equals
        entries.insert(place == TerminalPlace::ActivePane ? 0 : entries.size(),
                       {session.id, session.projectName, session.cwd, runsInWindow, tty});
    }
    if (const auto match = HudUnderlayPolicy::matchSession(context, entries, focus)) {
        context.linkedSessionId = match->id;
        context.linkedProjectName = match->projectName;
        // The search cannot fail, because the match was chosen from these entries.
        context.showsSession = std::ranges::find(entries, match->id, &HudUnderlayPolicy::Session::id)->runsInWindow;
        // The document may be dropped only now, after it has helped to find the match.
        if (context.showsSession) // its title may name the file that the agent works on
            context.documentPath.reset();
    }
}

std::optional<HudUnderlayContext> resolveAt(QPointF point, const PixelGrid &grid, const QList<AgentSession> &sessions)
{
    const Windows &windows = *Platform::current().windows;
    const auto window =
        HudUnderlayPolicy::pickHitWindow(point, windows.onScreen(), int(QCoreApplication::applicationPid()));
    if (!window)
        return {};
    const QRectF bounds = grid.pixelsOf({window->position, window->size});
    HudUnderlayContext context = describe(*window, bounds);
    // Whether it is a browser is judged by name, bundle and title, so describe() has to come
    // first.
    if (context.isBrowser()) {
        addPage(context, bounds);
    } else {
        // The file is set before the session is sought, because a session whose folder holds it
        // scores higher.
        if (const QString file = EditedFile::of(*window, context.windowTitle); !file.isEmpty())
            context.documentPath = file;
        addSession(context, *window, sessions);
    }
    return context;
}

// The name is taken by value, as a reference might not outlive the suspension. Only text fields,
// search fields, combo boxes and buttons with a label of at least two characters are kept, and
// duplicates go before the list is cut, so that they take no places.
QCoro::Task<QList<Control>> controlsFromDesktopSnapshot(QString appName)
{
    const auto snapshot = co_await DesktopAXService::snapshot({.appName = appName, .maxNodes = 220});
    QList<Control> controls;
    for (const DesktopAXService::Node &node : snapshot.nodes) {
        const QString label = Text::first(node.label.simplified(), PageHarvestPolicy::longestName);
        if (Text::containsAny(node.role.toLower(), {u"text", u"search", u"combo", u"button"})
            && Text::isLongerThan(label, 1))
            controls.append({HudSurfaceActPolicy::compactRole(node.role), label, {}, node.value.simplified()});
    }
    co_return PageHarvestPolicy::dedupeControls(controls).mid(0, HudSurfaceActPolicy::listedControls);
}

} // namespace

QCoro::Task<std::optional<HudUnderlayContext>> HudUnderlayResolver::resolve(Frame head, QList<AgentSession> sessions)
{
    // The point and the grid are computed before the work moves to the background, which gets its
    // own copy of the sessions.
    const QPointF point = Platform::current().screens->toQt(head).center();
    co_return co_await Background::ResultOf(
        [point, grid = PixelGrid::around(head), sessions] { return resolveAt(point, grid, sessions); });
}

QCoro::Task<PageEvidence> HudUnderlayResolver::enrichBrowserUnderlayEvidence(HudUnderlayContext context, Frame face,
                                                                             std::stop_token stop)
{
    // A sensitive application yields its title alone unless the settings allow more; this has to
    // precede every read of the page.
    if (DesktopSafetyPolicy::looksSensitive(context.appName, context.bundleId.value_or(QString()))
        && !BrillhavenSettings::desktopAllowSensitiveApps())
        co_return {.title = context.windowTitle};
    PageEvidence page{context.windowTitle, context.browserURL.value_or(QString()),
                      context.browserVisibleText.value_or(QString()), context.browserControls};
    // A body of 80 characters or more is used as it stands. A shorter one is read again, now at
    // the place of the face and not of the whole window.
    if (Text::count(page.body) < enoughOfPage) {
        const QRectF target = PixelGrid::around(face).pixelsOf(Platform::current().screens->toQt(face));
        const auto read =
            co_await BrowserAXContext::readWithRetry(context.pid, target, context.windowTitle, enoughOfPage, stop);
        if (stop.stop_requested())
            co_return {};
        // Title, address and text fall back to what was known, but the controls are replaced even
        // by an empty list, which the desktop snapshot below then fills.
        page = {read.title.value_or(page.title).trimmed(), read.url.value_or(page.url),
                read.visibleText.value_or(page.body), read.controls};
    }

    // Comes after the second reading, so that the README is chosen by the latest address and body.
    if (const auto readme = co_await GitHubReadmeService::fetchReadmeIfNeeded(page.url, page.body, stop))
        page.body = GitHubRepoUnderlayPolicy::mergeVisibleAndReadme(page.body, readme->text, readme->sourceURL);
    if (page.controls.isEmpty() && !stop.stop_requested())
        page.controls = co_await controlsFromDesktopSnapshot(context.appName);
    co_return page;
}

/*
 * Brings T3 Code to the front and selects one thread in it through the accessibility tree. After
 * the window is opened and the thread is read from the database, a loop of up to four seconds
 * alternates between looking whether the page already shows the thread and acting to get there.
 * The steps grow stronger: press the matching row, filter the list by the search field if no
 * single row matches, and click if the press had no effect. Selection carries what has been tried
 * from one pass to the next. At the end the search field gets its earlier text back, whether or
 * not the thread was reached.
 */
#include "Sessions/Hosts/T3SessionFocus.h"

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/AccessibilityGate.h"
#include "Desktop/Control/ControlPress.h"
#include "Desktop/DesktopAuditLog.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"
#include "Sessions/Hosts/T3Database.h"
#include "Sessions/Hosts/T3FocusTarget.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using DesktopAXService::Match;

namespace {

constexpr auto selectingTime = 4s;
constexpr auto passPause = 100ms;
// How long a press may take to show its effect before a click follows it.
constexpr auto settleTime = 300ms;
constexpr int treeDepth = 32;

/// T3 Code's window, 0 if it is only starting, or why nothing is on its way to the front.
Result<WindowId, QString> openApplication(Terminals::Reach reach)
{
    const Platform &platform = Platform::current();
    Applications &applications = *platform.applications;
    const QString identifier = T3Database::bundleID.toString();
    // Before looking for an installed one: T3 Code may run from a single file that no menu knows.
    const auto running = applications.firstRunning(identifier);
    QList<DesktopWindow> windows = running ? platform.windows->all() : QList<DesktopWindow>();
    // Without a running application the list is already empty, so the predicate does not run and
    // `running` is not dereferenced.
    windows.removeIf([&](const DesktopWindow &window) { return window.ownerPid != running->pid; });
    // With this reach nothing is launched or brought over from another workspace; the first window
    // must already be in view.
    if (reach == Terminals::Reach::Screen && (windows.isEmpty() || !windows.constFirst().isOnScreen))
        return u"T3 Code is not in view on this workspace."_s;
    if (!windows.isEmpty()) {
        const WindowId front = windows.constFirst().id;
        platform.windows->activate(front);
        return front;
    }
    if (applications.installed(identifier).isEmpty())
        return u"T3 Code is not installed."_s;
    if (!applications.launch(identifier))
        return u"Could not open T3 Code: it did not start."_s;
    return WindowId(0);
}

// The text and role come by value, since a coroutine may still need them after the caller's
// temporaries are gone. That holds for write() as well.
QCoro::Task<DesktopAXService::Matches> search(QString text, QString role, bool exact, int maxResults)
{
    return DesktopAXService::find({.text = text,
                                   .appName = T3Database::bundleID.toString(),
                                   .role = role,
                                   .exact = exact,
                                   .maxResults = maxResults,
                                   .windowsOnly = true,
                                   .maxDepth = treeDepth,
                                   .maxVisitedNodes = 1200});
}

QCoro::Task<Written> write(AccessibleElement field, QString text)
{
    co_return co_await Background::ResultOf(
        [field, text] { return Platform::current().accessibility->setValue(field, text); });
}

// What one attempt has done so far. The loop in focus() reads pressTime and isClicked to decide
// whether to act again, and the two counts end up in the log if it fails.
struct Selection
{
    QCoro::Task<bool> isShown();
    QCoro::Task<> act();
    QCoro::Task<> fillSearchField();

    const T3FocusTarget target;
    const bool mayClick;
    // Empty until the first press; it also keeps act() from pressing a second time.
    std::optional<Clock::Duration> pressTime = {};
    bool isClicked = false;
    std::optional<Match> searchField = {}; ///< with the text that it held
    qsizetype candidateCount = 0;
    qsizetype nodeCount = 0;
};

// Looks for a node whose address names the thread, so success rests on what the page shows and not
// on a press having been reported as done.
QCoro::Task<bool> Selection::isShown()
{
    const auto showsThread = [thread = target.threadID](const DesktopAXService::Node &node) {
        return node.url && T3FocusTarget::selectedThread(*node.url) == thread;
    };
    const auto snapshot = co_await DesktopAXService::snapshot({.appName = T3Database::bundleID.toString(),
                                                               .maxNodes = 160,
                                                               .maxDepth = treeDepth,
                                                               .interactiveOnly = false,
                                                               .windowsOnly = true,
                                                               .isSought = showsThread});
    nodeCount = snapshot.nodes.size();
    co_return std::ranges::any_of(snapshot.nodes, showsThread);
}

// Does one step towards the thread. The first call presses the row; later calls, which focus()
// holds back until the settle time is over, go straight to the click.
QCoro::Task<> Selection::act()
{
    // Once the search field is filled, rows of any role are considered, not just buttons.
    QList<Match> rows = co_await search(target.title, searchField ? QString() : u"AXButton"_s, false, 40);
    rows.removeIf([](const Match &row) { return !row.node.enabled; });
    candidateCount = rows.size();
    // The labels keep the order of the rows, so an index from uniqueMatch() is valid for both
    // lists.
    QStringList labels;
    for (const Match &row : std::as_const(rows))
        labels << row.node.label;
    const auto index = target.uniqueMatch(labels);
    if (!index) {
        // The field is filled at most once with success, and not after a press. The rows are then
        // searched again in a later pass, when the list has had time to change.
        if (!pressTime && !searchField)
            co_await fillSearchField();
        co_return;
    }

    const Match row = rows[*index];
    if (!pressTime) {
        // Set before the press is awaited, so the time that the press itself takes counts towards
        // the settle time, and a refused press is not repeated.
        pressTime = Platform::current().clock->elapsed();
        // An accepted press ends this step, to give the page time to change. A refused one goes on
        // to the click at once.
        if (co_await Background::ResultOf(
                [row] { return Platform::current().accessibility->press(row.element).value_or(false); }))
            co_return;
    }
    // A click that fails leaves isClicked false, and the next pass tries again.
    if (mayClick)
        isClicked = co_await ControlPress::click(row, {});
}

QCoro::Task<> Selection::fillSearchField()
{
    const QList<Match> fields = co_await search(u"Search threads"_s, {}, true, 10);
    if (fields.isEmpty())
        co_return;
    // Any answer but a clear No counts as written, since the text may then have changed and has to
    // be put back. The match kept here was read before the write, so it holds the earlier text.
    if (co_await write(fields.first().element, target.title) != Written::No)
        searchField = fields.first();
}

} // namespace

QCoro::Task<T3SessionFocus::Outcome> T3SessionFocus::focus(AgentSession session, Terminals::Reach reach)
{
    // Opening comes first, so the failures after it can still hand the window to the caller and
    // say that T3 Code was opened.
    const auto window = co_await Background::ResultOf([reach] { return openApplication(reach); });
    if (!window)
        co_return Outcome{false, window.error()};
    const auto target = co_await Background::ResultOf(
        [id = session.id] { return T3FocusTarget::read(id, T3Database::path(Platform::current().folders.home)); });
    if (!target)
        co_return Outcome{false, u"Opened T3 Code, but this conversation is no longer available."_s, *window};
    if (!AccessibilityGate::isTrusted())
        co_return Outcome{false, u"Opened T3 Code. Accessibility access is needed to select its conversation."_s,
                          *window};

    Clock &clock = *Platform::current().clock;
    Selection selection{*target, reach == Terminals::Reach::Anywhere};
    bool isSelected = false;
    // Looks before it acts: a thread that is already shown is neither pressed nor searched for.
    // After a press at 0.5 s, the passes until 0.8 s only look; from then on act() may click.
    for (const auto end = clock.elapsed() + selectingTime; clock.elapsed() < end;) {
        isSelected = co_await selection.isShown();
        if (isSelected)
            break;
        if (!selection.pressTime || (!selection.isClicked && clock.elapsed() - *selection.pressTime >= settleTime))
            co_await selection.act();
        co_await clock.sleep(passPause);
    }

    if (isSelected) {
        DesktopAuditLog::append(u"t3_focus_succeeded"_s, {{u"thread"_s, target->threadID}});
    } else {
        DesktopAuditLog::append(u"t3_focus_failed"_s,
                                {{u"thread"_s, target->threadID},
                                 {u"search"_s, selection.searchField ? u"set"_s : u"not found"_s},
                                 {u"pressed"_s, selection.pressTime ? u"yes"_s : u"no"_s},
                                 {u"clicked"_s, selection.isClicked ? u"true"_s : u"false"_s},
                                 {u"candidates"_s, QString::number(selection.candidateCount)},
                                 {u"nodes"_s, QString::number(selection.nodeCount)}});
    }
    // Runs after success and failure alike, or the user's list would stay filtered by the thread's
    // title.
    if (const auto &field = selection.searchField)
        co_await write(field->element, field->node.value);
    const QString line = isSelected ? u"Focused T3 Code · %1"_s : u"Opened T3 Code, but could not select %1."_s;
    co_return Outcome{isSelected, line.arg(target->title), *window};
}

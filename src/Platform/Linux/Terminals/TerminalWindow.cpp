/*
 * Finds the desktop window that shows one terminal's tab: a random word is put into the tab's
 * title, and then the host's windows are searched for a title that contains it. `find` picks the
 * means of setting the word and a search that suits the host, and `raise` also activates the
 * result. The searches share `m_word` and `m_mark`, so `lookForWord` needs the mark that `find`
 * creates. A window whose title shows the word is proof; otherwise `bestGuess` supplies a likely
 * one, and the answer says that the tab isn't known to be shown.
 */
#include "Platform/Linux/Terminals/TerminalWindow.h"

#include "Platform/Facilities/Accessibility.h"
#include "Platform/Linux/Terminals/KonsoleTab.h"
#include "Platform/Linux/Terminals/Patience.h"

#include <QRandomGenerator>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using Host = TerminalSeat::Host;

constexpr auto titleTime = 300ms;
// Shorter than `titleTime`, as it is spent on each tab in turn: three wrong tabs take about 360
// ms.
constexpr auto tabTime = 120ms;
constexpr auto repeatTime = 30ms; // an agent may set its own title meanwhile, so the word is set again and again
constexpr auto activationTime = 1s;

// Base 36 gives at most 13 digits and lower-case letters after "bh", so nothing in the word can
// end or alter a title sequence.
static QString freshWord()
{
    return u"bh%1"_s.arg(QRandomGenerator::global()->generate64(), 0, 36);
}

// Goes down at most `depth` levels and stops at a tab list, so lists nested within its pages are
// not collected. Elements without a role, menus and tool bars are not entered.
static void collectTabLists(const Accessibility &accessibility, const AccessibleElement &element, int depth,
                            QList<AccessibleElement> &lists)
{
    const QString role = accessibility.role(element);
    if (role == "page tab list"_L1) {
        lists << element;
    } else if (depth > 0 && !role.isEmpty() && !role.contains("menu"_L1) && role != "tool bar"_L1) {
        for (const AccessibleElement &child : accessibility.children(element))
            collectTabLists(accessibility, child, depth - 1, lists);
    }
}

// `m_owners` is built from `m_seat`, since `seat` has been moved from by then. This relies on
// `m_seat` being declared first.
TerminalWindow::TerminalWindow(TerminalSeat seat, Windows &windows, Accessibility &accessibility,
                               Terminals::Reach reach)
    : m_seat(std::move(seat)),
      m_owners(m_seat.hostFamily()),
      m_windows(windows),
      m_accessibility(accessibility),
      m_reach(reach),
      m_word(freshWord())
{
}

TerminalFront TerminalWindow::find()
{
    if (hostWindows().isEmpty())
        return {.host = m_seat.hostName};

    // 0 means that there is no tab of the user's to protect: either any window may be changed, or
    // the user isn't in this program.
    const WindowId usersWindow = m_reach == Terminals::Reach::Anywhere ? 0 : windowInUse();
    bool mayChangeTab = !usersWindow;
    WindowId proved = 0;
    if (auto tab = KonsoleTab::of(m_seat, usersWindow)) {
        mayChangeTab = !tab->isLeft;
        m_mark = std::move(tab);
        proved = mayChangeTab ? findInKonsole() : lookForWord(titleTime);
    } else if (hostWindows().first().ownerPid == m_seat.hostPid) { // not in an editor, which shows no terminal's title
        m_mark = std::make_unique<DeviceTitleMark>(m_seat);
        const bool hasTabLists = m_seat.host == Host::Gnome || m_seat.host == Host::Xfce;
        proved = hasTabLists ? findInTabLists(mayChangeTab) : lookForWord(titleTime);
        if (!proved && mayChangeTab && m_seat.host == Host::Kitty)
            proved = findInKitty();
    }
    // Only a window that showed the word counts as proof. A guess is still returned and can be
    // raised, but with `isTabShown` false.
    m_raised = proved ? proved : bestGuess();
    return {.window = m_raised,
            .isTabShown = proved != 0,
            .host = m_seat.hostName,
            .isUsersTabShown = !proved && !mayChangeTab};
}

TerminalFront TerminalWindow::raise()
{
    TerminalFront front = find();
    front.isInFront = m_raised && activate(m_raised);
    return front;
}

QString TerminalWindow::unmark()
{
    // Destroying the mark restores the title, but the window follows a little later. Without the
    // wait, the title returned could still be the random word. If the raised window has closed
    // meanwhile, the result is a null string.
    m_mark = nullptr;
    holdsWithin(titleTime, [this] { return !windowWithWord(); });
    const QList<DesktopWindow> windows = hostWindows();
    const auto raised = std::ranges::find(windows, m_raised, &DesktopWindow::id);
    return raised == windows.end() ? QString() : raised->title;
}

bool TerminalWindow::stillShowsTab()
{
    return windowWithWord() == m_raised || showsTabAfresh();
}

bool TerminalWindow::showsTabAfresh()
{
    // With a new word, a title left over from the last search can't pass for an answer: the tab
    // must react now.
    m_word = freshWord();
    return lookForWord(titleTime) == m_raised;
}

QList<DesktopWindow> TerminalWindow::hostWindows() const
{
    QList<DesktopWindow> windows = m_windows.all();
    windows.removeIf(
        [this](const DesktopWindow &window) { return window.layer != 0 || !m_owners.contains(window.ownerPid); });
    return windows;
}

/// The window of this terminal program that the user types in, or did until an overlay of Brillhaven got the keys; none
/// if the user is in another program.
WindowId TerminalWindow::windowInUse() const
{
    const WindowId active = m_windows.active();
    // If no window is active, the first one on the screen stands in, and `value(0)` copes with an
    // empty screen.
    const WindowId inUse = active ? active : m_windows.onScreen().value(0).id;
    const QList<DesktopWindow> windows = hostWindows();
    return std::ranges::find(windows, inUse, &DesktopWindow::id) == windows.end() ? 0 : inUse;
}

WindowId TerminalWindow::windowWithWord() const
{
    for (const DesktopWindow &window : hostWindows()) {
        if (window.title.contains(m_word))
            return window.id;
    }
    return 0;
}

WindowId TerminalWindow::lookForWord(std::chrono::milliseconds limit)
{
    WindowId found = 0;
    // Starts out expired, so the first check sets the word at once. Later checks set it again no
    // more than once in `repeatTime`, though they look at the windows each time.
    QDeadlineTimer repeat(0);
    holdsWithin(limit, [&] {
        if (repeat.hasExpired()) {
            m_mark->show(m_word);
            repeat.setRemainingTime(repeatTime);
        }
        found = windowWithWord();
        return found != 0;
    });
    return found;
}

/// When Konsole has changed the tab, the window's title may follow only once the window is active.
WindowId TerminalWindow::findInKonsole()
{
    if (const WindowId found = lookForWord(repeatTime))
        return found;
    QList<DesktopWindow> windows = hostWindows();
    const WindowId likely = bestGuess();
    // The likely window goes first, so that as few others as possible are activated on the way.
    // The order of the rest doesn't matter.
    std::ranges::partition(windows, [likely](const DesktopWindow &window) { return window.id == likely; });
    for (const DesktopWindow &window : windows) {
        activate(window.id);
        if (const WindowId found = lookForWord(titleTime))
            return found;
    }
    return 0;
}

/// Works only with kitty's remote control, which is off by default.
WindowId TerminalWindow::findInKitty()
{
    const QString address = m_seat.variable("KITTY_LISTEN_ON");
    if (address.isEmpty())
        return 0;
    // The outcome is ignored because the title decides: if the tab was focused, the word appears
    // in a window.
    std::ignore = ChildProcess::runBlocking({.program = ChildProcess::find(u"kitty"_s),
                                             .arguments = {u"@"_s, "--to="_L1 + address, u"focus-window"_s,
                                                           u"--match"_s, "id:"_L1 + m_seat.variable("KITTY_WINDOW_ID")},
                                             .limit = 3s});
    return lookForWord(titleTime);
}

// Goes from the least to the most visible means: look at the titles, select a tab whose label has
// the word, then show the tabs one by one.
WindowId TerminalWindow::findInTabLists(bool mayChangeUsersTab)
{
    if (const WindowId found = lookForWord(repeatTime))
        return found;
    QList<AccessibleElement> lists;
    const auto program = m_accessibility.application(m_seat.hostPid);
    QList<AccessibleElement> windows = program ? m_accessibility.children(*program) : QList<AccessibleElement>();
    if (!mayChangeUsersTab) { // leave out the user's window, which can't be found while an overlay has the keys
        const QList<AccessibleDetails> details = m_accessibility.details(windows);
        const auto usersWindow = std::ranges::find(details, true, &AccessibleDetails::isActive);
        // Without an active window it is unknown which one to spare, so no tab is touched and the
        // word is merely awaited.
        if (usersWindow == details.end())
            return lookForWord(titleTime);
        windows.removeAt(usersWindow - details.begin());
    }
    for (const AccessibleElement &window : windows)
        collectTabLists(m_accessibility, window, 5, lists);

    // The tab's label usually shows the word, so that no other tab has to flash by.
    for (const QDeadlineTimer end(titleTime); !end.hasExpired();) {
        const bool isSelected =
            std::ranges::any_of(lists, [this](const auto &list) { return selectTabWithWord(list); });
        // A newly selected tab gets the full time to reach the window's title. Otherwise the wait
        // is short, and it also sets the word again before the labels are read once more.
        if (const WindowId found = lookForWord(isSelected ? titleTime : repeatTime))
            return found;
    }
    for (const AccessibleElement &list : lists) {
        if (const WindowId found = tryEachTab(list))
            return found;
    }
    return 0;
}

bool TerminalWindow::selectTabWithWord(const AccessibleElement &list)
{
    const QList<AccessibleElement> tabs = m_accessibility.children(list);
    for (int index = 0; index < tabs.size(); ++index) {
        if (m_accessibility.name(tabs[index]).contains(m_word))
            return m_accessibility.selectChild(list, index);
    }
    return false;
}

WindowId TerminalWindow::tryEachTab(const AccessibleElement &list)
{
    const auto before = m_accessibility.selectedChild(list);
    const qsizetype count = m_accessibility.children(list).size();
    // Without a known selection the old tab couldn't be brought back, and a single tab leaves
    // nothing to switch to.
    if (!before || count < 2)
        return 0;
    for (int index = 0; index < count; ++index) {
        // The tab selected at the start has had its chance in the earlier searches. With four tabs
        // and index 2 selected, 0, 1 and 3 are tried. A tab that shows the word stays selected; if
        // none does, the first selection returns.
        if (index == *before || !m_accessibility.selectChild(list, index))
            continue;
        if (const WindowId found = lookForWord(tabTime))
            return found;
    }
    m_accessibility.selectChild(list, *before);
    return 0;
}

/// The likely window, if none shows the word: its title may be fixed, or its tab can't be shown.
WindowId TerminalWindow::bestGuess() const
{
    const QList<DesktopWindow> windows = hostWindows();
    // A missing or malformed variable gives 0. The number counts only if it names a window of the
    // host now, as the environment dates from the process's start.
    const WindowId named = m_seat.variable("WINDOWID").toUInt();
    if (std::ranges::find(windows, named, &DesktopWindow::id) != windows.end())
        return named;
    // If the first window belongs to a parent of the host process, it is taken for an editor's.
    // Two windows of the terminal program itself leave the choice open, and the result is 0.
    const bool isEditor = !windows.isEmpty() && windows.first().ownerPid != m_seat.hostPid;
    return windows.size() == 1 || isEditor ? windows.first().id : 0;
}

bool TerminalWindow::activate(WindowId window)
{
    // With this reach nothing is raised: success means that the window is on the screen already.
    if (m_reach == Terminals::Reach::Screen) {
        const QList<DesktopWindow> shown = m_windows.onScreen();
        return std::ranges::find(shown, window, &DesktopWindow::id) != shown.end();
    }
    m_windows.activate(window);
    return holdsWithin(activationTime, [&] { return m_windows.active() == window; });
}

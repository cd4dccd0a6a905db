#include "Platform/Linux/Terminals/LinuxTerminals.h"

#include "Platform/Facilities/Accessibility.h"
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Linux/Terminals/HostEnd.h"
#include "Platform/Linux/Terminals/KeyRoad.h"
#include "Platform/Linux/Terminals/LineSender.h"
#include "Platform/Linux/Terminals/TerminalStart.h"
#include "Platform/Linux/Terminals/TmuxPane.h"
#include "Platform/Platform.h"

#include <QCoroFuture>
#include <QDir>
#include <QThreadPool>
#include <QtConcurrentRun>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto mappingTime = 2s; // a new terminal may run its command before it has a window
constexpr int deepestNesting = 4;

namespace {

/// The threads are shared by the platform, so that they end before the facilities that they use.
struct TerminalThreads
{
    TerminalThreads()
    {
        inTurn.setMaxThreadCount(1);
        starting.setMaxThreadCount(16);
    }
    ~TerminalThreads() { end.request_stop(); }

    std::stop_source end;
    QThreadPool inTurn; ///< one thread: a window that is raised while keys send a line could get these keys
    QThreadPool starting;
};

} // namespace

/// The first process of each terminal in which a `screen` is shown: those are the devices that it keeps open.
static QList<int> viewersOfScreen(const TerminalSeat &seat)
{
    const QDir files(u"/proc/%1/fd"_s.arg(seat.hostPid));
    QStringList open;
    for (const QString &number : files.entryList(QDir::Files | QDir::System))
        open << QFile::symLinkTarget(files.filePath(number));
    QList<int> pids = LinuxProcesses().all();
    pids.removeIf([&](int pid) {
        const auto other = TerminalSeat::of({pid});
        return !other || other->leader != pid || other->device == seat.device || !open.contains(other->devicePath());
    });
    return pids;
}

static bool tellScreen(const TerminalSeat &seat, const QStringList &command)
{
    const QString session = seat.variable("STY");
    if (session.isEmpty())
        return false;
    const auto told = ChildProcess::runBlocking({.program = LinuxProcesses().executable(seat.hostPid),
                                                 .arguments = QStringList{u"-S"_s, session, u"-X"_s} + command,
                                                 .limit = 2s});
    return told && told->exitCode == 0;
}

static bool selectInScreen(const TerminalSeat &seat)
{
    const QString window = seat.variable("WINDOW");
    return !window.isEmpty() && tellScreen(seat, {u"select"_s, window});
}

static TerminalFront raise(Platform &platform, TerminalProcess process, Terminals::Reach reach, int depth = 0)
{
    const auto seat = TerminalSeat::of(process);
    if (!seat)
        return {};
    if (const auto pane = TmuxPane::of(*seat)) {
        const int client = reach == Terminals::Reach::Anywhere ? pane->select() : pane->viewers().value(0);
        TerminalFront front = depth < deepestNesting ? raise(platform, {client}, reach, depth + 1) : TerminalFront();
        front.host = seat->hostName;
        front.tabTitle = pane->title();
        return front;
    }
    if (seat->hostName == "screen"_L1 && depth < deepestNesting) {
        const bool isSelected = reach == Terminals::Reach::Anywhere && selectInScreen(*seat);
        TerminalFront front = raise(platform, {viewersOfScreen(*seat).value(0)}, reach, depth + 1);
        front.host = seat->hostName;
        front.isTabShown &= isSelected;
        front.tabTitle.clear();
        return front;
    }
    TerminalWindow window(*seat, *platform.windows, *platform.accessibility, reach);
    TerminalFront front = window.raise();
    front.title = window.unmark();
    if (front.isTabShown)
        front.tabTitle = front.title;
    return front;
}

static TerminalPlace locate(const Windows &windows, const DesktopWindow &window, TerminalProcess process, int depth = 0)
{
    using enum TerminalPlace;
    const auto seat = TerminalSeat::of(process);
    if (!seat || depth > deepestNesting)
        return Elsewhere;
    if (const auto pane = TmuxPane::of(*seat)) {
        const auto isThere = [&](int client) { return locate(windows, window, {client}, depth + 1) != Elsewhere; };
        return std::ranges::none_of(pane->viewers(), isThere) ? Elsewhere : pane->isActive() ? ActivePane : InWindow;
    }
    const bool isThere = seat->hostFamily().contains(window.ownerPid)
        && (seat->variable("WINDOWID").toUInt() == window.id
            || std::ranges::count(windows.all(), window.ownerPid, &DesktopWindow::ownerPid) == 1);
    return isThere ? InWindow : Elsewhere;
}

static TerminalDelivery sendByFirstOpenRoad(Platform &platform, const TerminalSeat &seat, LineSender &sender,
                                            const MainThread &mainThread)
{
    if (const auto pane = TmuxPane::of(seat)) {
        if (TerminalDelivery delivery = sender.sendBy(*pane); delivery.road != TerminalDelivery::Road::None)
            return delivery;
    }
    HostEnd hostEnd(seat);
    if (TerminalDelivery delivery = sender.sendBy(hostEnd);
        delivery.road != TerminalDelivery::Road::None || !KeyRoad::suits(seat))
        return delivery;
    KeyRoad keys(seat, platform, mainThread);
    return sender.sendBy(keys);
}

/// Konsole tells the first rows that it keeps, not those in view. Both are the same as long as there is nothing to
/// scroll back to, as under a program that fills the window.
static bool hasHistory(const Accessibility &accessibility, const AccessibleElement &terminal)
{
    return std::ranges::none_of(accessibility.children(terminal), [&](const AccessibleElement &child) {
        return accessibility.role(child) == "scroll bar"_L1 && accessibility.highestValue(child) == 0;
    });
}

/// The screen of the tab that has the keys. What stands behind the cursor is cut off: mostly it is a hint of what may
/// be typed, which can't be told from typed text here.
static std::optional<TerminalScreen> accessibleScreen(const Accessibility &accessibility, const TerminalSeat &seat)
{
    using enum TerminalSeat::Host;
    if (seat.host != Gnome && seat.host != Xfce && seat.host != Konsole)
        return std::nullopt;
    const auto element = accessibility.focusedElement(seat.hostPid);
    if (!element || !accessibility.details({*element}).value(0).isTerminal
        || (seat.host == Konsole && hasHistory(accessibility, *element)))
        return std::nullopt;
    const auto text = accessibility.text(*element);
    if (!text || !text->selection)
        return std::nullopt;
    const qsizetype cursor = std::min(text->selection->location, text->value.size());
    TerminalScreen screen{text->value.split(u'\n')};
    if (seat.host == Konsole) { // its cursor counts rows of full width, but its text comes without their empty ends
        if (cursor == text->value.size())
            return std::nullopt; // the cursor lies beyond the text
        const int columns = std::max(TerminalDevice(seat).columns(), 1);
        screen.cursorRow = std::min(int(cursor / columns), int(screen.rows.size()) - 1);
        screen.cursorColumn = int(cursor % columns);
    } else {
        const QString before = text->value.first(cursor);
        screen.cursorRow = int(before.count(u'\n'));
        screen.cursorColumn = int(before.size() - before.lastIndexOf(u'\n') - 1);
    }
    screen.rows[screen.cursorRow].truncate(screen.cursorColumn);
    return screen;
}

Listening LinuxTerminals::listening(TerminalProcess process) const
{
    const auto seat = TerminalSeat::of(process);
    return seat ? TerminalDevice(*seat).listening() : seat.error();
}

QString LinuxTerminals::host(TerminalProcess process) const
{
    const auto seat = TerminalSeat::of(process);
    return seat ? seat->hostName : QString();
}

QDateTime LinuxTerminals::untouchedSince(TerminalProcess process) const
{
    const auto seat = TerminalSeat::of(process);
    return seat ? TerminalDevice(*seat).unreadSince() : QDateTime();
}

QDateTime LinuxTerminals::drawnAt(TerminalProcess process) const
{
    const auto seat = TerminalSeat::of(process);
    return seat ? TerminalDevice(*seat).drawnAt() : QDateTime();
}

std::optional<TerminalScreen> LinuxTerminals::screen(TerminalProcess process) const
{
    const auto seat = TerminalSeat::of(process);
    if (!seat)
        return std::nullopt;
    if (const auto pane = TmuxPane::of(*seat))
        return pane->screen();
    return accessibleScreen(*m_platform.accessibility, *seat);
}

QString LinuxTerminals::paneTitle(TerminalProcess process) const
{
    const auto seat = TerminalSeat::of(process);
    const auto pane = seat ? TmuxPane::of(*seat) : nullptr;
    return pane ? pane->title() : QString();
}

TerminalPlace LinuxTerminals::placeIn(const DesktopWindow &window, TerminalProcess process) const
{
    return locate(*m_platform.windows, window, process);
}

bool LinuxTerminals::readsUnseen(const DesktopWindow &window) const
{
    return std::ranges::any_of(m_platform.processes->all(), [&](int pid) {
        const auto seat = TerminalSeat::of({pid});
        return seat && seat->leader == pid && TerminalDevice(*seat).hidesTyping()
            && placeIn(window, {pid}) != TerminalPlace::Elsewhere;
    });
}

void LinuxTerminals::endScrolling(const DesktopWindow &window) const
{
    QSet<int> screens;
    for (const int pid : m_platform.processes->all()) {
        const auto seat = TerminalSeat::of({pid});
        if (!seat || seat->leader != pid)
            continue;
        if (seat->hostName == "screen"_L1 && !screens.contains(seat->hostPid)) {
            screens << seat->hostPid;
            // `screen` doesn't tell whether the user has scrolled. So it is first told to scroll, and then gets the
            // Escape that ends it: alone, that would reach the program that runs there.
            const auto isThere = [&](int viewer) { return placeIn(window, {viewer}) != TerminalPlace::Elsewhere; };
            if (std::ranges::any_of(viewersOfScreen(*seat), isThere)) // `screen -x` shows it in several terminals
                tellScreen(*seat, {u"eval"_s, u"copy"_s, u"stuff \\033"_s});
        } else if (const auto pane = TmuxPane::of(*seat); pane && pane->isActive() && pane->isScrolled()) {
            if (placeIn(window, {pid}) == TerminalPlace::ActivePane)
                pane->leaveMode();
        }
    }
}

QCoro::Task<TerminalFront> LinuxTerminals::bringToFront(TerminalProcess process, Reach reach)
{
    auto &threads = m_platform.shared<TerminalThreads>();
    const auto work = [&platform = m_platform, process, reach, end = threads.end.get_token()] {
        return end.stop_requested() ? TerminalFront() : raise(platform, process, reach);
    };
    co_return co_await QtConcurrent::run(&threads.inTurn, work);
}

QCoro::Task<TerminalDelivery> LinuxTerminals::sendLine(TerminalProcess process, QString text,
                                                       MayPressReturn mayPressReturn, std::stop_token stop,
                                                       TerminalKey end)
{
    auto &threads = m_platform.shared<TerminalThreads>();
    const auto work = [=, &platform = m_platform,
                       mainThread = MainThread{threads.end.get_token()}]() -> TerminalDelivery {
        const QByteArray line = asPaste(text).toUtf8();
        if (line.isEmpty() || mainThread.end.stop_requested())
            return {.reason = u"there was nothing to send"_s};
        const auto seat = TerminalSeat::of(process);
        if (!seat)
            return {.reason = Cases::label(seat.error())};
        LineSender sender(*seat, {line, end}, [&] { return !mayPressReturn || mainThread.ask(mayPressReturn); }, stop);
        return sendByFirstOpenRoad(platform, *seat, sender, mainThread);
    };
    co_return co_await QtConcurrent::run(&threads.inTurn, work);
}

QCoro::Task<TerminalDelivery> LinuxTerminals::press(TerminalProcess process, TerminalKey key, std::stop_token stop)
{
    auto &threads = m_platform.shared<TerminalThreads>();
    const auto work = [=, &platform = m_platform,
                       mainThread = MainThread{threads.end.get_token()}]() -> TerminalDelivery {
        const auto seat = TerminalSeat::of(process);
        if (!seat)
            return {.reason = Cases::label(seat.error())};
        LineSender sender(*seat, {{}, key}, {}, stop);
        return sendByFirstOpenRoad(platform, *seat, sender, mainThread);
    };
    co_return co_await QtConcurrent::run(&threads.inTurn, work);
}

QCoro::Task<Terminals::Opened> LinuxTerminals::open(QString folder, QString line, std::stop_token stop)
{
    auto &threads = m_platform.shared<TerminalThreads>();
    const auto isStopped = [stop, end = threads.end.get_token()] {
        return stop.stop_requested() || end.stop_requested();
    };
    const auto work = [=, &windows = *m_platform.windows]() -> Result<int, TerminalNotOpened> {
        QSet<WindowId> before;
        for (const DesktopWindow &window : windows.all())
            before << window.id;
        const auto start = TerminalStart::run(TerminalStart::asIfTyped(folder, line));
        if (!start)
            return start.error();
        const auto pid = start->waitForProcess(isStopped);
        if (!pid)
            return TerminalNotOpened::DidNotStart;

        const auto seat = TerminalSeat::of({*pid});
        const auto isNew = [&](const DesktopWindow &window) {
            return window.ownerPid == seat->hostPid && !before.contains(window.id);
        };
        holdsWithin(mappingTime, [&] { return !seat || isStopped() || std::ranges::any_of(windows.all(), isNew); });
        return *pid;
    };
    const auto started = co_await QtConcurrent::run(&threads.starting, work);
    if (!started)
        co_return started.error();
    co_return co_await bringToFront({*started}, Reach::Screen); // the user may have turned to another workspace
}

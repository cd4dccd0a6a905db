#pragma once

#include "Platform/Cases.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Result.h"

#include <QCoroTask>
#include <QDateTime>
#include <QFuture>
#include <QStringList>

#include <functional>
#include <stop_token>

/// A process that runs in a terminal.
struct TerminalProcess
{
    int pid = 0;
    quint64 startTicks = 0; ///< see `Processes::Status`; 0 takes whichever process has the id now
};

/// Whether a process would get what is typed into its terminal.
enum class Listening {
    Yes,
    Ended,
    NoTerminal,
    Suspended, ///< stopped, or another program has the terminal
    Shell, ///< it would run the text
    NotReady, ///< it does not take single keys: it is starting, or has no prompt
};
CASES(Listening, {Yes, u"yes", u"it listens"}, {Ended, u"ended", u"its process has ended"},
      {NoTerminal, u"noTerminal", u"it runs in no terminal"},
      {Suspended, u"suspended", u"it is suspended or in the background"},
      {Shell, u"shell", u"a shell has its terminal"}, {NotReady, u"notReady", u"it is not taking input"})

/// What came of bringing a process to the front.
struct TerminalFront
{
    WindowId window = 0; ///< none: it has ended, or has no window that X11 can see (a detached tmux, Wayland)
    bool isInFront = false; ///< as read back from the desktop
    bool isTabShown = false; ///< proved; otherwise the window is a guess, or shows another tab
    QString title; ///< of that window
    QString host; ///< the terminal program: "xterm", "konsole", "tmux"
    QString tabTitle; ///< of the process's own tab or pane; empty if that is not known
    bool isUsersTabShown = false; ///< the window was left at another tab, in which the user may be writing
};

/// What a process shows in its terminal.
struct TerminalScreen
{
    QStringList rows; ///< without a faint hint at the cursor of what may be typed
    int cursorRow = 0;
    int cursorColumn = 0;
};

/// What came of sending a line.
struct TerminalDelivery
{
    enum Outcome {
        Sent, ///< the process has read the line and its Return
        NotSent, ///< nobody got anything
        NotSubmitted, ///< some of the text may stand at the prompt, but no Return was sent
        Unconfirmed, ///< text and Return went out, but the process was not seen to take the Return: don't repeat
    };
    enum class Road { None, Tmux, Device, Keys };

    Outcome outcome = NotSent;
    Road road = Road::None;
    QString reason; ///< unless sent; the end of a sentence about the process: "it is not taking input"
};
CASES(TerminalDelivery::Road, {None, u"none"}, {Tmux, u"tmux"}, {Device, u"device"}, {Keys, u"keys"})

/// The key that sends a text, answers a question or leaves it. Return also chooses in a menu that may be open.
enum class TerminalKey { Return, AltReturn, Escape, ControlS };

/// Where a process is, seen from one window.
enum class TerminalPlace {
    Elsewhere, ///< or not known
    InWindow, ///< perhaps in a tab behind another
    ActivePane, ///< of a tmux that the window shows
};

enum class TerminalNotOpened { NoneInstalled, DidNotStart };

/// Terminal programs, and the processes that run in them. Nothing here makes the main thread wait. Bringing to the
/// front and sending happen one at a time, in the order asked.
class Terminals
{
public:
    /// Asked on the main thread between text and Return. After 5 s without an answer it counts as "no", and sending
    /// ends while the question still runs: it must own what it uses.
    using MayPressReturn = std::function<QCoro::Task<bool>()>;
    using Opened = Result<TerminalFront, TerminalNotOpened>;

    virtual ~Terminals() = default;

    /// Reads a few small files. Safe from any thread.
    virtual Listening listening(TerminalProcess) const { return Listening::NoTerminal; }
    /// The program that it runs in, as in `TerminalFront`. Reads a few small files. Safe from any thread.
    virtual QString host(TerminalProcess) const { return {}; }
    /// Nothing was typed into its terminal after this time; invalid if that is not known. Safe from any thread.
    virtual QDateTime untouchedSince(TerminalProcess) const { return {}; }
    /// Something new was shown there at this time, and perhaps until 8 s later; invalid if that is not known. Safe from
    /// any thread.
    virtual QDateTime drawnAt(TerminalProcess) const { return {}; }
    /// Changes no title and no focus. May wait for tmux: not for the main thread.
    virtual TerminalPlace placeIn(const DesktopWindow &, TerminalProcess) const { return TerminalPlace::Elsewhere; }

    /// A program in one of this window's tabs asks for a password or the like: it reads a line and shows nothing of it.
    /// May wait for tmux: not for the main thread.
    virtual bool readsUnseen(const DesktopWindow &) const { return false; }
    /// If the user has scrolled back in tmux or screen, goes to the prompt again: until then they take what is typed
    /// for commands. May wait for tmux or screen: not for the main thread.
    virtual void endScrolling(const DesktopWindow &) const {}

    /// What the process shows; none where that can't be read. May wait for tmux: not for the main thread.
    virtual std::optional<TerminalScreen> screen(TerminalProcess) const { return {}; }
    /// The title that a process in tmux has set, which the window seldom shows; else empty. May wait for tmux: not for
    /// the main thread.
    virtual QString paneTitle(TerminalProcess) const { return {}; }

    /// `Anywhere` also brings forward a window that is minimised, or on another workspace, to which the desktop then
    /// turns. `Screen` only shows the tab: all windows stay where they are, as the user may be writing in one, and so do
    /// the tabs of that one.
    enum class Reach { Anywhere, Screen };
    /// Brings the process's window and tab to the front. The process need not listen.
    virtual QCoro::Task<TerminalFront> bringToFront(TerminalProcess, Reach);

    /// Hands `asPaste(text)` and the key `end` to that very process, once, while it listens. Where keys are the sole
    /// road, its window may be seen on the user's workspace meanwhile. `stop` holds back whatever has not gone out yet.
    [[nodiscard]] virtual QCoro::Task<TerminalDelivery> sendLine(TerminalProcess, QString text,
                                                                 MayPressReturn mayPressReturn = {},
                                                                 std::stop_token stop = {},
                                                                 TerminalKey end = TerminalKey::Return);

    /// Presses one key for that very process, by the same roads and under the same conditions.
    [[nodiscard]] virtual QCoro::Task<TerminalDelivery> press(TerminalProcess, TerminalKey, std::stop_token stop = {});

    /// Opens a new window, in which the user's login shell runs a line (written for `sh`) in a folder. Both may be
    /// empty. The window comes to the front, unless the user has gone to another workspace. A shell stays afterwards.
    /// After a failure the line never runs. A `stop` that comes before the window does is a failure.
    [[nodiscard]] virtual QCoro::Task<Opened> open(QString folder, QString line, std::stop_token stop = {});

    /// The text with its line breaks, or as one line if it is too long to arrive in one piece: if the process ended in
    /// the middle of it, a shell would run the remaining lines.
    static QString asPaste(const QString &text);
    /// Line breaks become " ⏎ " and other control characters spaces, so that no part of it can end the line.
    static QString oneLine(QString text);
};

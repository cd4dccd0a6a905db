#pragma once

#include "Platform/Children/OpeningMark.h"
#include "Platform/Facilities/Clock.h"
#include "Platform/UnsentText.h"

#include <QCoroTask>
#include <QPointer>
#include <QWindow>

#include <optional>

/// Which window has the keys. This asks the display server, since the notices to Brillhaven's own windows come late.
/// Only here are the keys taken from the user's window for an overlay, such as the island, and given back there.
///
/// Brillhaven gives a window the keys only if the user has asked for it. So work that shows a window does this:
///
///     co_await focus.pauseInTyping(stop); // not for what the user has pressed just now
///     focus.beforeOpening(KeyFocus::Opening::ForRequest); // starts a program, or asks a running one for a window
///     windows.raise(id); // shows one that is there; the keys stay where they are
///     windows.activate(id); // only if the user has pressed something to get there, such as an agent's card
///
/// `Keys::postChordTo` sends keys to a window that lies behind. Where a program takes the keys by itself when it is
/// asked for something, note `place` right before that, not when the work begins, and `returnTo` it right afterwards.
class KeyFocus : public QObject
{
    Q_OBJECT

public:
    /// Where the user types.
    struct Place
    {
        QPointer<QWindow> overlay; ///< set if that is an overlay of Brillhaven
        WindowId window = 0; ///< the window that the user types in, or the one to which the overlay gives the keys back
        int moves = 0; ///< by the user up to then
    };

    KeyFocus();
    static KeyFocus &shared();

    /// The text field of Brillhaven that the user is typing in; none while another program has the keys.
    QObject *field() const;
    /// True also while the keys are still on their way to the window.
    bool isTypingIn(const QWindow &window) const;
    /// `fieldName` is the field's `objectName`.
    bool isTypingInto(QLatin1StringView fieldName) const;
    /// The desktop may not have moved the keys yet, so look again before relying on it.
    Q_SIGNAL void fieldChanged();

    /// Gives an overlay the keys: the desktop doesn't move them there, nor back.
    void take(QWindow &overlay);
    /// Does nothing if the keys are no longer in this overlay.
    void giveBack(QWindow &overlay);
    /// The user has answered a question in an overlay. If his click there has brought the keys, they go back: he wanted
    /// only that.
    void noteAnswer();

    static constexpr std::chrono::milliseconds shortPause{1200}, longPause{3000};
    /// For work that needs the keys elsewhere for a moment: ends once the user, in whatever program, has pressed Return
    /// or makes a pause in typing, and has no dictated text to come.
    [[nodiscard]] QCoro::Task<> pauseInTyping(std::stop_token stop, Clock::Duration pause = shortPause);
    /// For the dictated text itself.
    [[nodiscard]] QCoro::Task<> pauseInKeys(std::stop_token stop, Clock::Duration pause = shortPause);
    /// From the press until the text stands in another program, dictating counts as typing there.
    void setDictating(bool isDictating);
    /// The user typed in another program a moment ago.
    bool isWritingElsewhere() const;
    /// What the user has written in other programs and not sent yet.
    UnsentText &unsentText() { return m_unsentText; }

    enum class Opening {
        ForPress, ///< the user has just pressed a button or a link of Brillhaven
        ForRequest, ///< the user has typed or spoken a request, and may be writing elsewhere since
        ByItself, ///< the user doesn't wait for the window, or has no reason to type there
    };
    /// Call it right before a program is started or asked for a window. That tells the window manager how old the
    /// user's wish is. If the window takes the keys though the user has typed on since, or doesn't wait for it, they go
    /// back to where he was.
    void beforeOpening(Opening why);
    /// The window may still be on its way.
    bool isSoonAfterOpening() const;
    /// Opens a link that the user has pressed. False if no program was started.
    bool open(const QUrl &address);
    /// The user has pressed a button of Brillhaven or spoken to it, and a window may come of it later.
    void noteRequest();

    Place place() const;
    /// The user has typed or turned to another window since he asked for the work, or agreed to it.
    bool hasGoneOn() const { return m_hasTypedOn || m_moves != m_movesUntilAsked; }
    /// Gives the keys back after work that needed them in another window: to where the user was, or has clicked since. If
    /// that is an overlay that has closed meanwhile, the window behind it gets them.
    void returnTo(const Place &former);
    /// These do so for a tool, which notes the user again after each wait, as he may have moved. Once he types, he gets
    /// the keys back at once.
    void noteUser();
    void noteUserAgain();
    void returnToUser();
    /// The tool has opened a window or a menu. That keeps the keys, but what he types until the turn ends gets to where he
    /// was: he may not have seen it yet.
    void noteOpened() { m_hasOpened = true; }
    /// The program in which the tool presses or fills something.
    void noteProgram(int pid) { m_program = pid; }
    /// The brain has answered. What is still open is the user's.
    void noteTurnEnd();
    bool hasOpened() const { return m_hasOpened; }
    /// He waits for what the tool has opened, which may keep the keys.
    bool isUserWaiting() const { return m_hasOpened && !m_isUserWriting; }
    /// The tool has the pointer, too, for a click.
    void setPointing(bool isPointing) { m_isPointing = isPointing; }
    bool isPointing() const { return m_isPointing; }
    /// The window in which he writes, unless that is an overlay.
    WindowId usersWindow() const;
    /// He writes in another window meanwhile, or in an overlay.
    bool isUserElsewhere(WindowId window) const;
    /// He has typed in that window since he asked for the work, or agreed to it.
    bool isUserWritingIn(WindowId window) const;
    /// Ends once he holds no key and has not just clicked, or after a moment. Keys posted to another window before would
    /// change his letter, and keep the window manager from giving him the window that he turns to.
    [[nodiscard]] QCoro::Task<> letUserAct(std::stop_token stop);
    /// What he types in that window waits until the tool has brought his caret back there.
    void holdKeys(WindowId window);
    bool isHoldingKeys() const { return m_held && !m_isHoldingEverywhere; }
    /// For work in another window of the program in which he writes: his keys wait, whichever window has the focus.
    void holdKeysEverywhere();
    bool isHoldingEverywhere() const { return m_isHoldingEverywhere; }
    /// Ends that once he has his window again.
    [[nodiscard]] QCoro::Task<> passAllKeysOn();
    /// So many cells he had gone on by Tab before that, since he began the row.
    int tabsUntilHeld() const { return m_tabsUntilHeld; }
    [[nodiscard]] QCoro::Task<> passKeysOn();
    /// Gives him the keys back while the tool goes on.
    void writeOn();
    /// Ends once he has them, or after a moment.
    [[nodiscard]] QCoro::Task<> untilHeWritesOn(std::stop_token stop);
    /// The user has clicked or typed since. The tool then types no more: that would get where he is now.
    bool hasUserActed() const;

private:
    void noteAsking();
    void noteMove();
    Place usersPlace() const;
    void followUser();
    void leadBack();
    bool mayOpen() const;
    bool hasOpenedUnmarked(WindowId window, WindowId his) const;
    void followKeys();
    void give(const Place &place);
    QCoro::Task<> giveOnceShown(Place his, WindowId shown);

    /// The user's last press asked Brillhaven for something: by Return, by a button or by a key that is held for
    /// talking.
    bool m_hasAsked = false;
    bool m_hasTypedOn = false; ///< since then
    int m_movesUntilAsked = 0;
    OpeningMark::Time m_askedAt = OpeningMark::longAgo;
    bool m_isWaitingForWindow = false; ///< what opens may have the keys, unless the user has typed on
    Clock::Duration m_opensUntil{}; ///< by then a window that is to open has appeared
    Place m_writer; ///< where the user was before that
    QList<WindowId> m_present; ///< by then
    WindowId m_shown = 0; ///< the one that has come forward since, and had to give the keys back
    QList<WindowId> m_known; ///< that the user may have turned to since, or that have had to give the keys back
    std::optional<Clock::Duration> m_typedAt; ///< none once that was a question for the assistant
    bool m_hasEndedLine = false; ///< by Return, and may go on with the next
    std::optional<Clock::Duration> m_commandedAt; ///< by a key with Ctrl, or as F7
    bool m_isDictating = false;
    std::optional<Clock::Duration> m_dictatedAt;
    std::optional<Clock::Duration> m_clickedAt;
    int m_moves = 0; ///< how often the user may have moved the keys: by a click, or by a key with Super or the left Alt
    Place m_clicked; ///< where the last click has brought the keys; empty if a shortcut has moved them since
    std::optional<Place> m_user; ///< while a tool has the keys, or is about to take them
    QList<WindowId> m_others; ///< where he is not, by then
    bool m_isUserWriting = false; ///< there; else he waits for what the tool does
    bool m_hasUserActed = false;
    WindowId m_held = 0; ///< where his keys wait
    bool m_isHoldingEverywhere = false;
    int m_holds = 0; ///< of that kind
    int m_tabs = 0, m_tabsUntilHeld = 0;
    bool m_hasOpened = false;
    int m_program = 0; ///< of the last tool
    bool m_isBetweenTools = false; ///< of one turn, while `m_user` still holds
    bool m_isPointing = false;
    UnsentText m_unsentText;
    QPointer<QWindow> m_overlay; ///< the last overlay that took the keys
    int m_movesBefore = 0; ///< up to when it did so
    WindowId m_former = 0; ///< the window to which they go back, unless its program has opened another one since
    QList<WindowId> m_shownBefore; ///< the windows that were in view when the overlay took the keys
};

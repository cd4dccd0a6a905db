#pragma once

#include "Platform/Children/OpeningMark.h"
#include "Platform/Facilities/Clock.h"
#include "Platform/UnsentText.h"

#include <QCoroTask>
#include <QPointer>
#include <QWindow>

#include <optional>

/// Who has the keys. It asks the display server, since the notices to our own windows come late. It alone takes them
/// from the user's window for one of our overlays, and gives them back there.
///
/// No window gets the keys by our doing unless the user has asked for it. So work that shows one does this:
///
///     co_await focus.pauseInTyping(stop); // not for what he has pressed just now
///     focus.beforeOpening(KeyFocus::Opening::ForRequest); // starts a program, or asks a running one for a window
///     windows.raise(id); // shows one that is there; the keys stay where they are
///     windows.activate(id); // only for what he has pressed to get there, such as an agent's card
///
/// Strokes of our own reach a window behind by `Keys::postChordTo`. Where a program takes the keys by itself as it is
/// asked for something, note `place` right before that, not when the work begins, and `returnTo` it right afterwards.
class KeyFocus : public QObject
{
    Q_OBJECT

public:
    /// Where the user types.
    struct Place
    {
        QPointer<QWindow> overlay; ///< one of ours
        WindowId window = 0; ///< or else this one, which the desktop knows
        WindowId behind = 0; ///< to which the keys go back from the overlay
    };

    KeyFocus();
    static KeyFocus &shared();

    /// The text field of ours that the user is typing in; none while another program has the keys.
    QObject *field() const;
    /// Or about to: while the keys are on their way there.
    bool isTypingIn(const QWindow &window) const;
    /// By its `objectName`.
    bool isTypingInto(QLatin1StringView fieldName) const;
    /// The desktop may not have moved the keys yet, so look again before relying on it.
    Q_SIGNAL void fieldChanged();

    /// The desktop doesn't move the keys to an overlay, nor back from it.
    void take(QWindow &overlay);
    /// Does nothing if the user or another overlay has them by now.
    void giveBack(QWindow &overlay);

    /// For work that needs the keys elsewhere for a moment: ends once the user, in whatever program, has sent off what he
    /// was typing, or makes a pause.
    [[nodiscard]] QCoro::Task<> pauseInTyping(std::stop_token stop);
    /// In another program, a moment ago.
    bool isWritingElsewhere() const;
    /// What he wrote in other programs.
    UnsentText &unsentText() { return m_unsentText; }

    enum class Opening {
        ForPress, ///< of a button or a link of ours, just now
        ForRequest, ///< that he has typed or spoken, and may be writing on since
        ByItself, ///< he doesn't wait for it, or has no reason to type there
    };
    /// Call it right before a program is started or asked for a window. That tells the window manager how old the user's
    /// wish is, so that the keys stay where he has written since. An overlay of ours gives them back first, unless it is
    /// there that he writes, or nobody waits for the window.
    void beforeOpening(Opening why);
    /// For a link that he has pressed. False if no program was started.
    bool open(const QUrl &address);
    /// He has pressed a button of ours, and a window may come of it later.
    void noteRequest();

    Place place() const;
    /// For work that needed the keys in another window. An overlay that has closed meanwhile leaves them to the window
    /// that it had them from.
    void returnTo(const Place &place);

    // Former calls, for files that have not changed yet. Whoever ends the last use of one deletes it.
    enum class Opened { ForUser, ForItself };
    std::shared_ptr<void> stay(Opened opened); ///< now `beforeOpening`
    void awaitWindow() { noteRequest(); }

private:
    void noteAsking();
    void stayInOverlay();

    bool m_hasAsked =
        false; ///< something of us, by Return, a button or a key held for talking, and pressed nothing since
    OpeningMark::Time m_askedAt = OpeningMark::longAgo;
    Clock::Duration m_staysUntil{}; ///< in the overlay, while a window opens that nobody waits for
    std::optional<Clock::Duration> m_typedAt; ///< none after Return
    std::optional<Clock::Duration> m_clickedAt;
    UnsentText m_unsentText;
    QPointer<QWindow> m_overlay; ///< the one that took them last
    WindowId m_former = 0; ///< to which they go back, unless its program has opened another since
    QList<WindowId> m_shownBefore;
};

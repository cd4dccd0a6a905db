#pragma once

#include "Platform/Facilities/Clock.h"
#include "Platform/UnsentText.h"

#include <QCoroTask>
#include <QPointer>
#include <QWindow>

#include <memory>
#include <optional>

/// Who has the keys. It asks the display server, since the notices to our own windows come late. It alone takes them
/// from the user's window for one of our overlays, and gives them back there.
class KeyFocus : public QObject
{
    Q_OBJECT

public:
    /// Where the user types.
    struct Place
    {
        QPointer<QWindow> overlay; ///< one of ours
        WindowId window = 0; ///< or else this one, which the desktop knows
        WindowId behind = 0; ///< the overlay: tells the workspace, as overlays are on all of them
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
    Place place() const;
    /// For work that needed the keys in another window. An overlay that has closed meanwhile leaves them to the window
    /// that it had them from.
    void returnTo(const Place &place);
    /// Likewise for work that he need not see: on his workspace.
    void comeBackTo(const Place &place);

    enum class Opened { ForUser, ForItself };
    /// For work that brings another window to the front. The keys stay where they are. Only a window for the user gets
    /// them, if he has turned to nothing else since he asked for it, a field of ours included. Hold the result until the
    /// work is done; its window may come some time later.
    [[nodiscard]] std::shared_ptr<void> stay(Opened opened);
    /// He has pressed a button of ours, and waits for what it opens, though a field may still have the keys.
    void awaitWindow();
    /// Likewise, while he may go on writing elsewhere. Hold the result until it is opened.
    [[nodiscard]] std::shared_ptr<void> awaitOpened();
    /// What he has pressed is a link. False if no program was started.
    bool open(const QUrl &address);
    /// Likewise for a click that may bring a window to the front at once: he turns to that unless he writes on.
    void turnToNext();
    /// Until the result is let go, a window that comes to the front has the keys only until he writes; then they are back
    /// where he was, with every letter. Of ours, only what asks for `letStrokesInto` may type there
    /// meanwhile.
    [[nodiscard]] std::shared_ptr<void> stayUntilWriting();

private:
    using Held = std::shared_ptr<void>;
    void letGoIn(Clock::Duration time, Held KeyFocus::*held);
    void confirmReturn(WindowId taker, WindowId former);
    void takeBackFrom(WindowId window, int looksLeft);

    Held m_kept;
    Held m_next; ///< the window that he turns to
    bool m_isUserWaiting = false; ///< for what he has just asked of us
    bool m_hasSentToUs = false; ///< what a field of ours holds, or an answer, and has pressed nothing since
    std::optional<Clock::Duration> m_typedAt; ///< none after Return
    std::optional<Clock::Duration> m_clickedAt;
    UnsentText m_unsentText;
    QPointer<QWindow> m_overlay; ///< the one that took them last
    WindowId m_former = 0; ///< to which they go back
};

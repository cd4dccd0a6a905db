#pragma once

#include "Dictation/Input/TextPlace.h"
#include "Platform/Cases.h"
#include "Platform/Facilities/Clock.h"
#include "Platform/Facilities/KeyEvent.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QFuture>
#include <QString>

#include <atomic>

/// Puts dictated text where it was spoken, in the application that the user was working in. No window comes to the front
/// for it. The clipboard keeps what it holds, unless the text was not seen to arrive: then that lies there.
class TextInjector
{
public:
    enum class InsertMethod {
        Accessibility,
        TerminalPaste,
        AppleScriptPaste,
        ClipboardPaste,
        TypedText,
        ClipboardOnly
    };
    using Target = std::optional<RunningApplication>;

    std::optional<InsertMethod> lastMethod() const { return m_lastMethod; }
    /// Also of a text that was inserted, but perhaps not whole.
    std::optional<QString> lastErrorDetail() const { return m_lastErrorDetail; }
    /// Whether the last text is seen where it was typed, or is no password at least. A terminal may need a moment to
    /// show it.
    QFuture<bool> takeIsShown() { return std::exchange(m_isShown, QtFuture::makeReadyFuture(true)); }

    /// For dictations that begin in a window of ours. Looking the application up takes a moment.
    QCoro::Task<> preferTarget(int pid);
    /// Where the user writes now.
    [[nodiscard]] QCoro::Task<TextPlace> rememberTargetApp();
    /// A busy program may first have named the field that the user had just left, and not the password's. If he has done
    /// nothing since, the one that has the keys now is meant.
    [[nodiscard]] QCoro::Task<TextPlace> confirmed(TextPlace place, QElapsedTimer sinceRelease);

    /// Behind what was left there since `beginAfresh`, so that of several dictations none is lost.
    void leaveOnClipboard(const QString &text, const TextPlace &meantFor);
    void beginAfresh() { m_left = {}; }

    struct Insertion
    {
        QString text;
        TextPlace place;
        /// Asked before each step that can't be undone; after a "no" there is no method.
        std::function<bool()> shouldInsert;
        /// Whether the user speaks, and holds a key for it that would spoil ours.
        std::function<bool()> isKeyHeld = [] { return false; };
        bool mustFindSelection = false; ///< for a text that makes no sense without what it replaces
    };
    /// Waits for a pause if the user types where that would disturb him, and up to `delay` for him to let go of the
    /// modifiers. `ClipboardOnly` unless the target was seen to take the text.
    [[nodiscard]] QCoro::Task<std::optional<InsertMethod>> insertAfterDelay(Insertion insertion, Clock::Duration delay);

private:
    struct Work;
    struct Outcome;

    QCoro::Task<Outcome> insertNow(Work work, Clock::Duration delay, std::function<bool()> isKeyHeld);
    QCoro::Task<Outcome> typeLetters(Work work, Clock::Duration delay, std::function<bool()> isKeyHeld);
    QCoro::Task<> untilKeysAreFree(Work work, Clock::Duration delay, std::function<bool()> isKeyHeld);
    QCoro::Task<> watchWhetherShown(TextPlace place, qsizetype letters);
    QCoro::Task<> withdrawIfHidden(QString text, QFuture<bool> isShown);
    void noteInserted(const Work &work, const QString &text);
    void watchInput();

    Target m_targetApp; ///< the last one that was not ours
    WindowId m_windowInUse = 0; ///< when it was chosen
    std::optional<InsertMethod> m_lastMethod;
    std::optional<QString> m_lastErrorDetail;
    QFuture<bool> m_isShown = QtFuture::makeReadyFuture(true);
    struct Left
    {
        QString text;
        bool mayBeSecret = false;
    };
    Left m_left; ///< on the clipboard
    struct Former
    {
        QString text;
        bool isInTerminal = false; ///< where a click moves no caret
        bool followsKeys = false; ///< nothing else tells what stands there
        int pid = 0; ///< a new window may have the number of one that was closed
    };
    QString formerIn(const TextPlace &place) const;
    QHash<WindowId, Former> m_former; ///< what stands last in a window; none once the user may be elsewhere
    std::unique_ptr<QObject> m_inputWatch;
    KeyCode m_typeKey = 0;
    // What the user did, in any window.
    using Counter = std::shared_ptr<std::atomic_int>;
    const Counter m_strokes = std::make_shared<std::atomic_int>();
    const Counter m_touches = std::make_shared<std::atomic_int>(); ///< clicks too, but nothing that dictates
    int m_clicks = 0;
    std::shared_ptr<TextAnchors> m_anchors = std::make_shared<TextAnchors>();
    StopScope m_choice;
    StopScope m_life;
};
CASES(TextInjector::InsertMethod, {Accessibility, u"accessibility"}, {TerminalPaste, u"terminalPaste"},
      {AppleScriptPaste, u"appleScriptPaste"}, {ClipboardPaste, u"clipboardPaste"}, {TypedText, u"typedText"},
      {ClipboardOnly, u"clipboardOnly"})

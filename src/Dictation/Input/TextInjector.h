#pragma once

#include "Dictation/Input/FieldWriter.h"
#include "Platform/Cases.h"
#include "Platform/Facilities/Clock.h"
#include "Platform/Facilities/KeyEvent.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QHash>

#include <atomic>

/// Puts dictated text into the field where it was spoken, in the application that the user was working in. No window
/// comes to the front for it. The clipboard keeps what it holds, unless nothing could take the text: then that lies
/// there.
///
/// `rememberTargetApp` notes the field as the user begins to speak, `confirmed` asks a slow program again, and once the
/// words are known, `insertAfterDelay` has a `FieldWriter` write them. If that needs keys, it waits until the user
/// neither types nor speaks. Many fields can't be read: there, what was last written and typed in that window tells
/// whether a space or a capital is needed (`watchInput`).
class TextInjector
{
public:
    enum class InsertMethod { Accessibility, TerminalPaste, AppleScriptPaste, ClipboardPaste, ClipboardOnly };
    using Target = std::optional<RunningApplication>;

    std::optional<QString> lastErrorDetail() const { return m_lastErrorDetail; }

    /// The application that gets dictations which begin in a window of this program. Looking it up takes a moment.
    QCoro::Task<> preferTarget(int pid);
    /// Where the user writes now.
    [[nodiscard]] QCoro::Task<TextPlace> rememberTargetApp();
    /// The place, asked for once more. A busy program may first have named the field that the user had just left, and
    /// not the password's. If nothing was typed or clicked since, the field that has the keys now is meant.
    [[nodiscard]] QCoro::Task<TextPlace> confirmed(TextPlace place);

    /// The text goes behind what was left there since `beginAfresh`, so that of several dictations none is lost.
    void leaveOnClipboard(const QString &text);
    void beginAfresh() { m_onClipboard.clear(); }

    struct Insertion
    {
        QString text;
        TextPlace place;
        /// Asked before each step that can't be undone; after a "no" there is no method.
        std::function<bool()> shouldInsert;
        /// Whether the user is speaking: the key that is held for it would spoil the keys of a paste.
        std::function<bool()> isKeyHeld = [] { return false; };
        bool isSpeech = true; ///< else it is typed as it stands
        bool mustFindSelection = false; ///< for a text that makes no sense without what it replaces
    };
    /// Waits for a pause if the user types, and up to `delay` until no modifier is held. `ClipboardOnly` unless the
    /// target has taken the text.
    [[nodiscard]] QCoro::Task<std::optional<InsertMethod>> insertAfterDelay(Insertion insertion, Clock::Duration delay);

private:
    QCoro::Task<std::optional<InsertMethod>> insertNow(Insertion insertion, Clock::Duration delay);
    QCoro::Task<> untilKeysAreFree(Insertion insertion, Clock::Duration delay);
    void noteInserted(const TextPlace &place, const QString &text);
    void watchInput();

    Target m_targetApp; ///< the last application in use but this program
    WindowId m_windowInUse = 0; ///< when it was chosen
    std::optional<QString> m_lastErrorDetail;
    QString m_onClipboard; ///< what was left there
    struct LastText
    {
        QString text;
        int dictatedInto = 0; ///< the process: a new window may have the number of one that was closed
        bool isInTerminal = false; ///< where a click moves no caret
    };
    QString lastIn(const TextPlace &place) const;
    QHash<WindowId, LastText> m_lastInWindow; ///< none once the caret may be elsewhere
    std::unique_ptr<QObject> m_inputWatch;
    KeyCode m_typeKey = 0;
    const std::shared_ptr<std::atomic_int> m_touches =
        std::make_shared<std::atomic_int>(); ///< keys and clicks of the user, in any window, but nothing that dictates
    std::shared_ptr<ProgramTurns> m_turns = std::make_shared<ProgramTurns>();
    StopScope m_choice;
    StopScope m_life;
};
CASES(TextInjector::InsertMethod, {Accessibility, u"accessibility"}, {TerminalPaste, u"terminalPaste"},
      {AppleScriptPaste, u"appleScriptPaste"}, {ClipboardPaste, u"clipboardPaste"}, {ClipboardOnly, u"clipboardOnly"})

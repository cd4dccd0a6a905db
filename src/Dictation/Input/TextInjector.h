#pragma once

#include "Platform/Cases.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Clock.h"
#include "Platform/StopScope.h"

#include <QCoroTask>

/// Puts dictated text where the caret is in the application that the user was working in. The text stays on the
/// clipboard, to be pasted by hand if that fails.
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

    Target targetApp() const { return m_targetApp; }
    std::optional<InsertMethod> lastMethod() const { return m_lastMethod; }
    std::optional<QString> lastErrorDetail() const { return m_lastErrorDetail; }

    /// Looking applications up takes a moment. The target that was named last holds, and an insertion waits for it.
    QCoro::Task<> preferTarget(int pid);
    void preferTarget(const RunningApplication &app);
    QCoro::Task<> rememberTargetApp();
    bool isTerminalTarget(const Target &app = {}) const;

    static void copyToClipboard(const QString &text);

    /// Waits up to `delay` for the user to let go of the modifiers. `shouldInsert` is asked before each step that can't
    /// be undone; after a "no" there is no method. `ClipboardOnly` unless the target was seen to take the text.
    [[nodiscard]] QCoro::Task<std::optional<InsertMethod>> insertAfterDelay(QString text, Clock::Duration delay,
                                                                            std::function<bool()> shouldInsert,
                                                                            std::function<void()> prepareFocus = {});

private:
    struct Insertion;

    QCoro::Task<> chooseTarget(std::function<Target()> choose);
    QCoro::Task<> ensurePasteTarget();
    QCoro::Task<std::optional<InsertMethod>> insertNow(Insertion insertion);
    /// `previous` is none where the field could not be read.
    QString textReadyForCaret(const Insertion &insertion, const std::optional<QString> &previous);
    void watchKeys();

    Target m_targetApp;
    std::optional<InsertMethod> m_lastMethod;
    std::optional<QString> m_lastErrorDetail;
    QString m_lastInsertedText;
    std::optional<int> m_lastInsertedPID;
    std::unique_ptr<QObject> m_keyWatch;
    bool m_isChoosing = false;
    StopScope m_choice;
    StopScope m_life;
};
CASES(TextInjector::InsertMethod, {Accessibility, u"accessibility"}, {TerminalPaste, u"terminalPaste"},
      {AppleScriptPaste, u"appleScriptPaste"}, {ClipboardPaste, u"clipboardPaste"}, {TypedText, u"typedText"},
      {ClipboardOnly, u"clipboardOnly"})

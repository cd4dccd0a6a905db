#pragma once

#include "Platform/Facilities/Accessibility.h"
#include "Platform/Facilities/Windows.h"

#include <functional>
#include <stop_token>

/// The control of another program that has the keys. All of this waits for that program: never on the main thread.
struct FocusedField
{
    AccessibleElement element;
    AccessibleDetails details;
    bool isInPage = false; ///< as of a mail program: it isn't said to be editable, but can be read and pasted into

    /// Without a process, the field of the active window. None without permission, and never a field of this program.
    static std::optional<FocusedField> of(std::optional<int> pid);
    /// With a process, only a window of that one. Never a window of this program.
    static std::optional<DesktopWindow> activeWindow(std::optional<int> pid);

    /// Not a page or a pane: some programs name only that until the user has moved the focus.
    bool takesText() const;
    /// Whether it is a cell of a spreadsheet, which may name only the sheet. Typing replaces what a cell holds.
    bool isCell() const;
    /// Of a rich text or a page, the paragraph that the caret is in.
    FocusedField atCaret() const;
    /// None for a password, and for what can only be read.
    std::optional<AccessibleText> text() const;
    /// Puts the text in the place of that part of the field's.
    Written setTextOnElement(const QString &text, TextRange range) const;

    enum class Into {
        Field,
        Terminal,
        TerminalInPage, ///< which Shift+Insert doesn't reach
    };
    /// Works without a readable field, and leaves the clipboard as it is. True if the window's program fetched the text.
    /// It ends sooner if the caller sees that the text has `arrived`. `mayPress` is asked at the last moment.
    static bool paste(
        const QString &text, WindowId window, Into into, const std::stop_token &arrived = {},
        const std::function<bool()> &mayPress = [] { return true; });
};

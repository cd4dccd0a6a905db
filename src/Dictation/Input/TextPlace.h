#pragma once

#include "Dictation/Input/FocusedField.h"
#include "Dictation/Input/TextAnchors.h"
#include "Platform/Facilities/Applications.h"

#include <QElapsedTimer>
#include <QSet>

enum class PasswordPrompt;

/// Where the user was writing when he began to speak.
struct TextPlace
{
    std::optional<RunningApplication> app;
    WindowId window = 0;
    std::optional<FocusedField> field = {}; ///< none where its program doesn't tell
    TextAnchors::Held anchor = {}; ///< none where its text can't be read
    QString selectedText = {}; ///< which the dictation replaces
    QString following = {}; ///< the caret
    bool isSelectionWider = false; ///< it goes on in other paragraphs, which the field doesn't tell
    bool isUnnamedTerminal = false; ///< known only by what runs in it
    PasswordPrompt prompt = {}; ///< of a terminal; it may have ended since
    /// It may be on another machine, which the keys reach, but perhaps not the clipboard: to paste could insert what that
    /// machine has on its own.
    bool takesOnlyLetters = false;
    /// Of a page that tells nothing: a remote desktop sends each key there, also the one by which the user speaks.
    QSet<QString> connectionsOfPress = {};
    int touches = 0; ///< what the user had typed and clicked until then

    bool isTerminal() const;
    /// What stands there, but for a terminal's text, in which nobody knows the user's place.
    bool isReadable() const { return anchor && !isTerminal(); }
    bool isCell() const { return field && field->isCell(); }
    bool isNumber() const;
    /// What is written there must be seen nowhere else.
    bool isSecret() const;
    /// Only another machine knows. Unless it is seen there, it must not be stored.
    bool mayBeSecret() const;

    /// The beginning of what follows the caret.
    static QString textBehind(const AccessibleText &text);
    /// At present, in its terminal. Like `of`, not for the main thread.
    PasswordPrompt presentPrompt() const;
    /// Other pages may have sent something just as the key was pressed, but seldom also when it came up. Waits, too.
    void noteRelease(const QElapsedTimer &sinceRelease);
    /// Waits for that program: never on the main thread.
    static TextPlace of(const std::optional<RunningApplication> &app, TextAnchors &anchors);
};

#pragma once

#include "Dictation/Input/FocusedField.h"
#include "Dictation/Input/ProgramTurns.h"
#include "Platform/Facilities/Applications.h"

/// Where the user was writing when the dictation began.
struct TextPlace
{
    std::optional<RunningApplication> app;
    WindowId window = 0;
    std::optional<FocusedField> field = {}; ///< none where its program doesn't tell
    QString selectedText = {}; ///< which the dictation replaces
    std::shared_ptr<SpokenBetween> spoken = {}; ///< guarded by its program's turn
    bool isSelectionWider = false; ///< it goes on in other paragraphs, which the field doesn't tell
    bool isUnnamedTerminal = false; ///< known only by what runs in it
    bool isPrompt = false; ///< a terminal that shows nothing of what is typed
    int touches = 0; ///< what the user had typed and clicked until then

    bool isTerminal() const;
    bool isCell() const { return field && field->isCell(); }
    /// What is written there must be seen nowhere else.
    bool isSecret() const { return isPrompt || (field && field->details.isSecure); }
    /// Whether it shows another machine, whose own clipboard may be pasted in place of this one.
    bool isOnOtherMachine() const;

    /// Waits for that program: never on the main thread.
    static TextPlace of(const std::optional<RunningApplication> &app, ProgramTurns &turns);
};

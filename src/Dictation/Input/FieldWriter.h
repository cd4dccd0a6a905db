#pragma once

#include "Dictation/Input/TextPlace.h"

#include <functional>
#include <memory>

/// Writes one text to where it was spoken. It waits for the other program: never on the main thread.
///
/// `write` is tried first, as it sets the field's text and disturbs nobody. Most programs only take a `paste`: the
/// caret goes to where the user spoke, the text comes by way of the clipboard, and the caret goes back to where he
/// types by now. Both find that place by the text that stood around it. Then they note where the texts that were spoken
/// meanwhile belong.
class FieldWriter
{
public:
    struct Text
    {
        QString words;
        TextPlace place;
        QString lastInWindow; ///< what stands before the caret, for a field that can't be read
        bool isSpeech = true;
        bool mustFindSelection = false;
    };
    enum class Result {
        Written,
        NotTaken,
        NotThere, ///< the place is gone, or the user is in another field of that window
        NeedsKeys, ///< it can only be pasted
        Disturbed, ///< the user has begun to type, and nothing was pasted
    };

    FieldWriter(Text text, std::shared_ptr<ProgramTurns> turns) : m_text(std::move(text)), m_turns(std::move(turns)) {}

    /// Without keys and clipboard, also in a window that lies behind others.
    Result write() const;
    /// `isUndisturbed` is asked just before the keys go out, in the caller's thread.
    Result paste(const std::function<bool()> &isUndisturbed) const;

private:
    struct Target
    {
        FocusedField paragraph;
        AccessibleText now;
        TextRange range;
    };
    static std::optional<Target> caretIn(const FocusedField &field);
    static void giveBackCaret(const std::stop_token &isPasted, const Target &written, const Target &caret);
    std::optional<Target> whereSpoken() const;
    std::optional<Target> target(const Target &caret) const;
    QString fitted(const Target &target, const QString &last) const;
    void noteWritten(const Target &target, const QString &words) const;

    const Text m_text;
    const std::shared_ptr<ProgramTurns> m_turns;
};

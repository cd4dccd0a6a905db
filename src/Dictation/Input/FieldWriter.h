#pragma once

#include "Dictation/Input/TextPlace.h"
#include "Platform/Facilities/KeyEvent.h"

#include <functional>
#include <memory>

class SpellingDictionary;

/// Return, pressed before the text has come, each with the modifiers that were held.
struct KeptReturns
{
    QList<QList<KeyCode>> presses;
    bool isTooLate = false; ///< the user has gone on behind them

    QString lineBreaks() const { return QString(presses.count(QList{Key::enter}), u'\n'); }
};

/// Writes one text into the field where it was spoken, at the caret. It waits for the other program: never on the main
/// thread.
class FieldWriter
{
public:
    struct Text
    {
        QString words;
        TextPlace place;
        QString previous; ///< the text that was written there last, for a field that can't be read
        bool isSpeech = true;
        bool mustFindSelection = false;
        QString language = {};
        QString last = {}; ///< what was dictated before it, perhaps elsewhere
        KeptReturns returns = {};
    };
    enum class Result {
        Written,
        WrittenAside, ///< the caret is in another field of that window
        NotTaken,
        NotThere, ///< the place is gone, or can't be turned back to
        NeedsKeys, ///< it can only be pasted
        Disturbed, ///< the user has begun to type, and nothing was pasted
    };

    FieldWriter(Text text, std::shared_ptr<ProgramTurns> turns, std::shared_ptr<SpellingDictionary> spelling)
        : m_text(std::move(text)), m_turns(std::move(turns)), m_spelling(std::move(spelling))
    {
    }

    /// Without keys and clipboard, also in a window that lies behind others.
    Result write() const;
    /// `isUndisturbed` is asked just before the keys go out, in the caller's thread.
    Result paste(const std::function<bool()> &isUndisturbed) const;

private:
    QString fitted(const AccessibleText &now, TextRange target, const QString &previous) const;
    std::optional<TextRange> target(const AccessibleElement &paragraph, const AccessibleText &now) const;
    void noteWritten(const AccessibleElement &paragraph, TextRange target, const QString &words) const;

    const Text m_text;
    const std::shared_ptr<ProgramTurns> m_turns;
    const std::shared_ptr<SpellingDictionary> m_spelling;
};

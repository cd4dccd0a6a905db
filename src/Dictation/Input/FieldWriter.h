#pragma once

#include "Dictation/Input/TextPlace.h"

#include <functional>
#include <memory>

/// Writes one text where it belongs. It waits for the other program: never on the main thread.
class FieldWriter
{
public:
    struct Text
    {
        QString words;
        TextPlace place;
        QString previous; ///< what was dictated just before, where only that tells of the text around it
        bool mustFindSelection = false;
    };
    enum class Result {
        Written, ///< and seen there
        Taken, ///< by the program, whose text can't be read
        NotTaken,
        NotThere, ///< the place is gone, or the user is in another field of that window
        NeedsKeys, ///< it can only be pasted
        Disturbed, ///< the user has begun to type, and nothing was pasted
    };
    struct Outcome
    {
        Result result;
        QString text; ///< with the spaces that it got
        bool isCut = false; ///< its field has no room for all of it, or refuses some letters
    };

    FieldWriter(Text text, std::shared_ptr<TextAnchors> anchors)
        : m_text(std::move(text)), m_anchors(std::move(anchors))
    {
    }

    /// Without keys and clipboard, also in a window that lies behind others.
    Outcome write() const;
    /// `isUndisturbed` is asked just before the keys go out, in the caller's thread.
    Outcome paste(const std::function<bool()> &isUndisturbed) const;

private:
    TextPlace presentPlace() const;
    QString fitted(const QString &before, const QString &after) const;
    bool isSelectedInFront(TextRange target, const AccessibleText &now) const;
    std::optional<TextRange> range(const AccessibleText &now) const;

    const Text m_text;
    const std::shared_ptr<TextAnchors> m_anchors;
};

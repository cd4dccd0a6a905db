#pragma once

#include "Platform/Facilities/Accessibility.h"

#include <QList>

#include <atomic>
#include <map>
#include <memory>
#include <mutex>

/// Where in readable texts the dictations belong that are not there yet. The user writes on meanwhile, and earlier ones
/// arrive: each place moves along with the words around it. Safe from any thread.
class TextAnchors
{
public:
    struct Anchor
    {
        AccessibleElement field;
        QString text; ///< of the field, when the place was last looked up
        TextRange range; ///< what is to be replaced; of no length at a caret
        bool isAtCaret = true; ///< the user has not typed there since
    };
    /// The place is given up when nobody holds it any more.
    using Held = std::shared_ptr<Anchor>;

    /// Held by whoever reads or writes the fields of that process, so that no text is read half written.
    std::mutex &turn(int pid);
    /// A process that told of no field when it was given the time. It is not waited for again.
    std::atomic_int silentProgram = 0;

    Held drop(const AccessibleElement &field, const AccessibleText &text);
    /// Where it is in the field's present text.
    TextRange find(const Held &anchor, const QString &text);
    /// That many characters stand there now, in place of a range. Later dictations go behind them.
    void noteWritten(const Held &anchor, TextRange written, qsizetype length, const QString &textAfter);

    /// Another control holds that text now, with all places in it.
    void moveTo(const Held &anchor, const AccessibleElement &field);

    /// Where a range has gone, as far as two states of a text tell. What was written right behind it stays there.
    static TextRange moved(TextRange range, const QString &from, const QString &to);

private:
    QList<Held> of(const AccessibleElement &field);

    std::mutex m_guard;
    std::map<int, std::mutex> m_turns;
    QList<std::weak_ptr<Anchor>> m_anchors;
};

#pragma once

#include <QString>

/// Takes a model's thoughts out of the text that it streams. Many local models mark only the end of them.
class ThoughtFilter
{
public:
    struct Words
    {
        QString text;
        bool isRestart = false; ///< all words handed out so far were thoughts
    };

    /// With `beginsInThoughts` nothing is let through until their end is marked.
    explicit ThoughtFilter(bool beginsInThoughts) : m_beginsInThoughts(beginsInThoughts) {}

    Words add(const QString &piece);
    /// The text that was still held back as the possible beginning of a mark.
    QString finish();

    bool isThinking() const { return m_state == State::Thinking || m_state == State::Undecided; }
    bool hasUnmarkedBeginning() const { return m_hasUnmarkedBeginning; }

private:
    enum class State { Beginning, Thinking, Undecided, Speaking };

    bool leaveThoughts();
    bool begin();

    State m_state = State::Beginning;
    const bool m_beginsInThoughts;
    bool m_hasThought = false;
    bool m_hasUnmarkedBeginning = false;
    QString m_held;
    qsizetype m_searched = 0; ///< how much of `m_held` has no mark
    QString m_said; ///< kept while a mark may still show that it was thoughts
};

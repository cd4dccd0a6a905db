#pragma once

#include "Language/Phrase.h"

#include <QList>

#include <optional>

/// What the user said, read once a turn and off the main thread. Code that decides by the user's words asks here, and
/// matches nothing in the raw text; what is passed on or stored stays as it was said.
class Utterance
{
public:
    enum class Sense {
        Order,
        Question,
        Denial, ///< "don't touch the tests"
        Statement, ///< "the build is red", "when I run it"
    };
    struct Clause
    {
        Sense sense = Sense::Order;
        QString text; ///< without the word that joins it to the one before
    };

    Utterance() = default;
    /// The assistant may have a name of its own. A text that is too long for a command has no `request`, and only the
    /// clauses at both its ends, since what is asked of a pasted file stands before or behind it.
    // NOLINTNEXTLINE(google-explicit-constructor): it stands for the text
    Utterance(const QString &said, const QString &assistantName = {});

    /// Letter by letter.
    QString said() const { return m_said; }
    /// Without "Hey Vessa, could you …, please?". Apostrophes are straight.
    QString request() const { return m_request; }
    /// A part of the request that is to be kept, letter by letter, and with the sign behind it: a password may end so. Only
    /// the full stop is the sentence's, and the question mark of "could you …?".
    QString asSaid(const QString &part) const;
    QList<Clause> clauses() const { return m_clauses; }
    /// Letters, digits and "_" as they were written: "What’s next?" is "Whats", "next".
    QStringList words() const;

    /// A shortcut takes a request only if the whole sentence is its command: "git status" is one, "why is my git status so
    /// slow" has words that no phrase knows, and goes to the brain.
    Phrase::Match takenBy(std::span<const Phrase> table) const;
    Phrase::Match takenBy(const Phrase &phrase) const { return takenBy(std::span(&phrase, 1)); }

    /// Whether such words stand in an order: not in a question, a denial or a statement.
    Phrase::Match orders(std::span<const Phrase> table) const;
    /// Whether an order begins so.
    Phrase::Match ordersAtStart(std::span<const Phrase> table) const;
    /// Whether such words stand in any clause.
    Phrase::Match mentions(std::span<const Phrase> table) const;

    bool isOnly(Sense sense) const;

    /// The words of any text; "_" parts them.
    static QStringList wordsOf(const QString &text);
    static QList<Utterance> sentencesOf(const QString &text);

private:
    QString m_said;
    QString m_ends; ///< all of it, if it is short
    QString m_request;
    QString m_withoutThanks; ///< "git status thanks", but the note to "say thanks" ends so
    QList<Clause> m_clauses;
};

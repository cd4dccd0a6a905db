#pragma once

#include <QRegularExpression>
#include <QString>

#include <atomic>
#include <span>

/// A form of sentences, as one would write it down:
///
///     static const Phrase specs[] = {u"(show|tell) [me] [the|my|this] {machine} specs [again]",
///                                    u"what['s| is] my {machine}"};
///     if (const auto said = Phrase::whole(specs, text))
///         log(said.words("machine"_L1));
///
/// | sign | stands for |
/// |---|---|
/// | `[a|b]` | one of them, or nothing |
/// | `(a|b)` | one of them; right behind a letter they end its word: `timer[s]`, `what('s| is)` |
/// | `(a|b)*` | any number of them in any order; of those that begin alike, the longer one stands first |
/// | `!(a|b)` | none of them may follow |
/// | `?(a|b)` | one of them must follow, and is still to be taken: `note ?(buy|call) {errand}` |
/// | `{name}` | one of a list in PhraseWords.cpp, or else a slot for any words; `{name:3}` takes three at most |
/// | `…` | any words, or none |
/// | `-` | a hyphen, a blank or nothing: `web-site` |
///
/// A blank is any blanks, with a comma or a colon among them. Letter case and the kind of an apostrophe don't count.
/// It is compiled once, at its first use on whatever thread, and never destroyed. So it must be static.
class Phrase
{
public:
    /// What a phrase took of a text.
    class Match
    {
    public:
        Match() = default;
        explicit Match(QRegularExpressionMatch match) : m_match(std::move(match)) {}

        explicit operator bool() const { return m_match.hasMatch(); }
        /// What stands in that slot: empty if it was left out.
        QString words(QLatin1StringView slot) const;
        qsizetype start() const { return m_match.capturedStart(); }
        qsizetype end() const { return m_match.capturedEnd(); }
        qsizetype start(QLatin1StringView slot) const;

    private:
        QRegularExpressionMatch m_match;
    };

    // NOLINTNEXTLINE(google-explicit-constructor): a table is a list of texts
    consteval Phrase(const char16_t *form) : m_form(form) {}
    Phrase(const Phrase &) = delete;
    Phrase &operator=(const Phrase &) = delete;

    /// Takes every word of the text.
    Match whole(const QString &text) const;
    /// Takes the text's first words.
    Match atStart(const QString &text) const;
    /// Stands somewhere in the text from that place on, as whole words.
    Match in(const QString &text, qsizetype from = 0) const;

    /// The first phrase of a table that takes the text in that way.
    static Match whole(std::span<const Phrase> table, const QString &text);
    static Match atStart(std::span<const Phrase> table, const QString &text);
    static Match in(std::span<const Phrase> table, const QString &text);

    /// The pattern of such a form, for words that are known only while the program runs: `PhraseWords::quoted` them.
    static QString pattern(QStringView form);
    /// The pattern of a form that becomes part of another one: its own slots can't be read.
    static QString partPattern(QStringView form);

private:
    using Kept = std::atomic<const QRegularExpression *>;
    const QRegularExpression &compiled(Kept &kept, QLatin1StringView before, QLatin1StringView after) const;
    const QRegularExpression &part() const;

    const char16_t *m_form;
    mutable Kept m_whole = nullptr;
    mutable Kept m_part = nullptr;
};

/*
 * Sorts what a user said into clauses that are orders, questions, denials or statements, and keeps
 * the whole sentence stripped of greeting, courtesy and thanks beside them. The constructor does
 * this once, and the const methods only read its results. clausesOf blanks out quotations, cuts at
 * punctuation and hands whatever is no question to addOrders. takenBy holds the whole stripped
 * sentence against a table of phrases, while orders, ordersAtStart and mentions go clause by
 * clause and return the first match.
 */
#include "Language/Utterance.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;
using enum Utterance::Sense;

namespace {

constexpr qsizetype longestCommand = 2000;

// Tried at the start of a clause, before it is split into orders. "Do" and "have" need a pronoun
// behind them, as "do the same again" is an order.
const Phrase questions[] = {
    u"({asks}|explain|is|are|am|were|did|does|has|should)['s]",
    u"(do|have) (i|you|we|they)",
    u"(tell|show|teach|remind) me ({asks}|whether|if)",
    u"(in|on|with|for|under) {where:3} {asks} (to|do|does|did|can|could|should|would|is|are|was|many|much)",
    u"[a|another|one] [more] (quick|short|stupid|silly|general) question",
};
// Searched anywhere in a piece, unlike questions and statements. The constructor has made curly
// apostrophes straight by then, so one spelling of "n't" is enough.
const Phrase denials[] = {
    u"(do|does|did|wo|ca|should)n't",
    u"(dont|not|never|cannot)",
};
const Phrase statements[] = {
    u"(when|whenever|if|while|because|since|until|unless|once|it|nothing|nobody)",
    u"i('ll| will|'m| am|'ve| have| did| do) !(execute)",
};

// The name goes first, then any run of polite words: "Hey Vessa, OK, could you please open the
// log" leaves "open the log". A text of nothing else comes out empty, which callers have to
// expect.
QString withoutOpening(const QString &text)
{
    // "Hey Vessa, "
    static const Expression greeting(
        uR"((?i)^(?:(?:hey|hi|hello|yo|ok|okay|good morning)[\s,]+)?(?:vess(?:a|el)|ilvane)\b[\s,.!:]*|^(?:hey|hi|hello|ok|okay) \w+,\s*)");
    // "OK, could you please ", "I'd like " before "a timer"
    static const Expression courtesy(
        uR"((?i)^(?:(?:hey|hi|hello|yo|ok|okay|alright|all right|so|um+|uh+|well|oh|now|then|and|also|great|cool|perfect|nice)"
        R"(|thanks|thank you|thx|please|pls|plz|kindly|just(?! me\b)|go ahead and|(?:can|could|would|will) (?:you|u|ya)|let me (?:see|have))"
        R"(|(?:can|could|may) i (?:please )?(?:get|have|see)|i(?:'d| would) like (?:you )?to|i (?:want|need) (?:you )?to)"
        R"(|i(?:'d like| would like| want| need)(?= (?:an?|the|my|another) ))\b(?!')[\s,.!:]*)+)");
    const qsizetype name = greeting->match(text).capturedLength();
    return text.sliced(name + courtesy->match(text.sliced(name)).capturedLength());
}

/// The search reads no more than the last words, as most sentences have no such end.
QString withoutEnd(const QRegularExpression &end, const QString &text)
{
    constexpr qsizetype longest = 80;
    const auto match = end.match(text, std::max<qsizetype>(text.size() - longest, 0));
    return match.hasMatch() ? text.first(match.capturedStart()) : text;
}

QString withoutPunctuation(QString text)
{
    while (!text.isEmpty() && (text.back().isSpace() || u".!?,;:…"_s.contains(text.back())))
        text.chop(1);
    return text;
}

/// "Why not open the log?" suggests it.
const Phrase suggestions[] = {u"why (not|don't you|don't we|dont you|dont we)", u"how about"};

/// "Fix the parser but don't touch its tests" is an order and a denial.
void addOrders(QList<Utterance::Clause> &clauses, const QString &part)
{
    static const Expression joint(uR"((?i)\s+(?:and|but|so|then)(?=\s))");
    for (const QString &piece : part.split(joint, Qt::SkipEmptyParts)) {
        const QString text = piece.trimmed();
        // A statement keeps its whole piece, even with a denial in it: "it doesn't start" is not
        // split.
        if (Phrase::atStart(statements, text)) {
            clauses << Utterance::Clause{Statement, text};
            continue;
        }
        const Phrase::Match denial = Phrase::in(denials, text);
        // What stands before the denial stays an order: "restart it never mind the tests" gives
        // the order "restart it" and the denial "never mind the tests". A denial at the very start
        // has nothing before it, and no order is added.
        const qsizetype end = denial ? denial.start() : text.size();
        if (const QString order = text.first(end).trimmed(); !order.isEmpty())
            clauses << Utterance::Clause{Order, order};
        if (denial)
            clauses << Utterance::Clause{Denial, text.sliced(end).trimmed()};
    }
}

/// Whoever quotes a sentence speaks of it: 'translate "open the door"', 'Ben wrote: open the door'. A name in quotation
/// marks stays.
QString withoutQuotes(QString text)
{
    // Quotation marks need about three words between them to count as a sentence, so "open the
    // door" goes and "main window" stays. After "wrote:" and the like, \K keeps the introduction
    // and drops only what follows, up to the end of the sentence.
    static const Expression sentence(
        uR"((?m)```[^`][\s\S]*?```|~~~[\s\S]*?~~~|(?i:\b(?:wrote|writes|said|says|asked):)\K[^.!?\n]+)"
        uR"(|(?<!\w)(["“„«'`])(?!\s)(?:[^\s"“”«»`]+\s+){2,}[^\s"“”«»`]*["”“»'`](?!\w)|^\s*>.*$)");
    return text.replace(sentence, u"“…”"_s);
}

QList<Utterance::Clause> clausesOf(const QString &text)
{
    static const Expression end(uR"([,;.!?]+(?=\s|$)|\n)");
    QList<Utterance::Clause> clauses;
    // Quotations go before the split, as punctuation inside would cut them apart. A sign ends a
    // clause only with white space or the end of the text behind it, so "main.cpp" stays whole.
    for (const QString &part : withoutQuotes(text).split(end, Qt::SkipEmptyParts)) {
        QString plain = withoutOpening(part.trimmed());
        // A suggestion loses its opening before the questions are tried, so that its rest can
        // become an order.
        if (const auto suggestion = Phrase::atStart(suggestions, plain))
            plain = plain.sliced(suggestion.end()).trimmed();
        if (Phrase::atStart(questions, plain))
            clauses << Utterance::Clause{Question, plain};
        else
            addOrders(clauses, plain);
    }
    return clauses;
}

// Of 5000 characters the first and the last 1000 remain. The line break between them ends a
// clause, so that words from both ends never form one together.
QString bothEndsOf(const QString &said)
{
    return said.size() > longestCommand
        ? said.first(longestCommand / 2).trimmed() + u'\n' + said.last(longestCommand / 2).trimmed()
        : said;
}

} // namespace

Utterance::Utterance(const QString &said, const QString &assistantName) : m_said(said)
{
    // ", thanks a lot, Vessa"
    static const Expression ending(
        uR"((?i)(?:[\s,]+(?:vess(?:a|el)|ilvane)|\s+(?:please|pls|plz)|[,.!?;]\s*(?:thanks|thank you|thx|cheers|ok|okay|will you|would you|can you|could you)(?: (?:a lot|so much|very much|in advance))?)+[\s.!?,]*$)");
    // " real quick please"
    static const Expression afterThanks(
        uR"((?i)(?:\s+(?:please|pls|plz|thanks|thank you|thx|cheers|for me|real quick|quickly|right now|if you can|when you can))"
        R"((?: (?:a lot|so much|very much|in advance))?)+$)");
    QString text = bothEndsOf(said).replace(u'’', u'\'').trimmed();
    m_ends = text;
    // Built before the assistant's own name is replaced below, so the clauses hold that name as
    // the user wrote it.
    m_clauses = clausesOf(text);
    // The request stays empty here, and by that takenBy turns a long text away.
    if (said.size() > longestCommand)
        return;
    // The name is replaced only at the start, with at most one word before it, and at the end.
    // Elsewhere it belongs to the request.
    if (const QString name = assistantName.trimmed(); !name.isEmpty() && text.contains(name, Qt::CaseInsensitive)) {
        // From here on, the user's own name for the assistant reads like a built-in one.
        text.replace(Expression::compile(uR"((?i)^((?:\w+[\s,]+)?)%1\b|([\s,]+)%1(?=[\s\p{P}]*$))"_s.arg(
                         QRegularExpression::escape(name))),
                     u"\\1\\2Ilvane"_s);
    }
    // "Hey Vessa, could you open the log, please?" first loses " please?", then its opening, and
    // last the comma left behind: "open the log".
    const QString plain = withoutPunctuation(withoutOpening(withoutEnd(ending, text)));
    m_request = plain.isEmpty() ? withoutPunctuation(text) : plain; // "Thanks!"
    m_withoutThanks = withoutPunctuation(withoutEnd(afterThanks, m_request));
}

// Looks the part up in the raw text, allowing any white space between its words and either
// apostrophe, and takes along the signs that follow if they reach the end of the text. A part that
// isn't found is returned as it came.
QString Utterance::asSaid(const QString &part) const
{
    if (part.isEmpty())
        return {};
    QString form = QRegularExpression::escape(part.simplified());
    form.replace(u"\\ "_s, u"\\s+"_s).replace(u"\\'"_s, u"['’]"_s);
    QRegularExpressionMatch match; // the last one: it mostly ends the sentence
    for (const auto &found : Expression::compile(form + uR"((?:[\p{P}\p{S}]+\s*$)?)"_s).globalMatch(m_said))
        match = found;
    // The question mark of "Can you remind me to call Ann?" is no part of the errand. What follows a colon may be a
    // question of its own.
    static const Phrase askedOfAssistant = u"(can|could|will|would) you";
    const QString before = m_said.first(std::max<qsizetype>(match.capturedStart(), 0));
    const bool isForAssistant = askedOfAssistant.in(before) && !before.contains(u':');
    QString said = match.hasMatch() ? match.captured().trimmed() : part;
    // Only a find longer than the part can lose a sign, and then just one: for the part "abc",
    // "abc!." becomes "abc!". For "wait", "wait..." keeps its dots.
    if (said.size() > part.size()
        && (said.endsWith(u',') || (said.endsWith(u'?') && isForAssistant)
            || (said.endsWith(u'.') && !said.endsWith(".."_L1))))
        said.chop(1);
    return said;
}

// Reads the shortened text, so a long one gives only the words near its two ends.
QStringList Utterance::words() const
{
    QString words = QString(m_ends).remove(u'\'');
    for (QChar &character : words) {
        if (!character.isLetterOrNumber() && !character.isMark() && character != u'_')
            character = u' ';
    }
    return words.split(u' ', Qt::SkipEmptyParts);
}

QStringList Utterance::wordsOf(const QString &text)
{
    QString words;
    // Goes by code points, because a letter outside the basic plane is two QChars, neither of
    // which counts as a letter.
    for (const char32_t character : text.toUcs4()) {
        if (QChar::isLetterOrNumber(character) || QChar::isMark(character))
            words += QChar::fromUcs4(character);
        else if (character != u'\'' && character != u'’')
            words += u' ';
    }
    return words.split(u' ', Qt::SkipEmptyParts);
}

QList<Utterance> Utterance::sentencesOf(const QString &text)
{
    static const Expression end(uR"([.!?;…]+(?=\s|$)|\n|⏎)");
    QList<Utterance> sentences;
    // Each sentence is built without an assistant name, so only the built-in names are taken off
    // its request.
    for (const QString &each : text.split(end)) {
        if (const QString words = each.simplified(); !words.isEmpty())
            sentences << Utterance(words);
    }
    return sentences;
}

Phrase::Match Utterance::takenBy(std::span<const Phrase> table) const
{
    if (m_request.isEmpty())
        return {};
    // The full request comes first, so that a command that really ends in "thanks" is found as
    // such. The other form is cut from its end, so equal sizes mean equal texts and a second try
    // would change nothing.
    const Phrase::Match match = Phrase::whole(table, m_request);
    return match || m_withoutThanks.isEmpty() || m_withoutThanks.size() == m_request.size()
        ? match
        : Phrase::whole(table, m_withoutThanks);
}

// Clauses are tried in the order of the text, and the first match wins even if a later clause has
// one too.
template<typename Test>
static Phrase::Match firstClause(const QList<Utterance::Clause> &clauses, bool ordersOnly, Test test)
{
    for (const Utterance::Clause &clause : clauses) {
        if (ordersOnly && clause.sense != Order)
            continue;
        if (const Phrase::Match match = test(clause.text))
            return match;
    }
    return {};
}

Phrase::Match Utterance::orders(std::span<const Phrase> table) const
{
    return firstClause(m_clauses, true, [table](const QString &text) { return Phrase::in(table, text); });
}

Phrase::Match Utterance::ordersAtStart(std::span<const Phrase> table) const
{
    return firstClause(m_clauses, true, [table](const QString &text) { return Phrase::atStart(table, text); });
}

// Denials and questions count here as well, but quoted sentences don't, as they are gone before
// the clauses are made.
Phrase::Match Utterance::mentions(std::span<const Phrase> table) const
{
    return firstClause(m_clauses, false, [table](const QString &text) { return Phrase::in(table, text); });
}

// Without clauses, as in a default Utterance, this is true for every sense.
bool Utterance::isOnly(Sense sense) const
{
    return std::ranges::all_of(m_clauses, [sense](const Clause &clause) { return clause.sense == sense; });
}

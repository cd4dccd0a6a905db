/*
 * Cuts hesitations out of a text and mends the places where they stood. `restripCoreFillers`
 * guesses the language once for the whole text, then walks through the matches of `filler`. For
 * each real hesitation, `Rest::add` takes the text before it and `Rest::leaveOut` the word with
 * its marks; the flags set there tell the next `add` how to join the two sides. The calls must
 * keep this order, with a last `add` for the tail before `text()`. A match that is no hesitation
 * simply stays in the following piece.
 */
#include "Dictation/Text/TranscriptFormatter.h"

#include "Dictation/Text/Letters.h"
#include "Dictation/Text/Tables/FormatterRules.h"
#include "Dictation/Text/Tables/LanguageWords.h"
#include "Dictation/Text/TextLanguage.h"
#include "Language/Phrase.h"

using namespace Qt::StringLiterals;
using TextLanguage::Guess;

namespace {

bool endsWithAny(const QString &text, QStringView marks)
{
    return !text.isEmpty() && marks.contains(text.back());
}

void chopAny(QString &text, QStringView marks)
{
    while (endsWithAny(text, marks))
        text.chop(1);
}

/// Names like "iPhone" or "main.cpp" begin a sentence as they are.
QString withSentenceStart(const QString &text)
{
    static const Expression name(uR"(^\S*(?:\S[\p{Lu}\d_/\\]|[.:]\S))");
    return name->match(text).hasMatch() ? text : Letters::withFirstRaised(text);
}

/// "Convert mm to um" ends in a unit, and "Add Umm al-Quwain" names a place. In German and Portuguese "um" is a word.
bool isHesitation(const QRegularExpressionMatch &match, const QString &text, Guess language)
{
    const QString word = match.captured(u"word"), marks = match.captured(u"marks");
    QString before = text.first(match.capturedStart());
    chopAny(before, u" \t");
    const bool beginsSentence = before.isEmpty() || endsWithAny(before, u".!?…\n");
    const bool isSetOff = marks.contains(u',') || marks.contains(u'…') || marks.size() > 1;
    const bool endsSentence = !isSetOff && (match.capturedEnd() == text.size() || endsWithAny(marks, u".!?"));
    const bool standsApart = beginsSentence || endsWithAny(before, u",");
    const bool isUsual = word.front().isLower() || beginsSentence;
    if (word.compare("um"_L1, Qt::CaseInsensitive) != 0)
        return isUsual;
    // An unclear language gives "um" the benefit of the doubt: it goes only if it stands apart and
    // also has a comma or the like, or ends the sentence. "Um, Firefox" loses it, "Um Firefox"
    // keeps it.
    const bool isWord =
        language == Guess::Other || (language == Guess::Unclear && !(standsApart && (isSetOff || endsSentence)));
    // At the end of a sentence only a comma or a sentence start before it gives it away: "It
    // works, um." loses it, "measured in um." doesn't.
    return !isWord && (endsSentence ? standsApart : isUsual);
}

/// Whether the sentence can't end behind the word, as behind "the" and "it's".
bool isJoining(const QString &word)
{
    const QString lower = word.toLower();
    return Text::containsAny(lower, {u"'", u"’"}) || Text::isAmong(lower, LanguageWords::joining)
        || Text::isAmong(lower, LanguageWords::other);
}

/// Most sentences only go on: "Open, uh, Firefox". In German each noun looks like a name.
bool needsComma(const QString &before, const QString &next, Guess language)
{
    static const Phrase number = u"{digits}|{number}";
    QString first = next.section(u' ', 0, 0);
    chopAny(first, u",;.!?…");
    // "¦" marks where the comma was, so that one expression can look at both sides of the gap.
    const QString both = before + u'¦' + next;
    return std::ranges::any_of(FormatterRules::ownCommas, [&](const auto &own) { return own->match(both).hasMatch(); })
        || (language == Guess::English && FormatterRules::twoNames->match(both).hasMatch())
        || (number.whole(before.section(u' ', -1)) && number.whole(first));
}

/// How much of `next` only repeats the last words of `text`, as after "I, uh, I think". "Five, uh, five" is a number.
qsizetype restartLength(const QString &text, const QString &next)
{
    constexpr int mostWords = 3;
    for (int words = mostWords; words > 0; --words) {
        const QString last = text.section(u' ', -words);
        QString first = next.section(u' ', 0, words - 1);
        chopAny(first, u",");
        if (last.count(u' ') == words - 1 && last.compare(first, Qt::CaseInsensitive) == 0
            && isJoining(last.section(u' ', 0, 0)))
            return first.size();
    }
    return 0;
}

/// Puts together what is left, so that each sentence keeps its capital and its mark.
class Rest
{
public:
    explicit Rest(Guess language) : m_language(language) {}

    void add(QString piece)
    {
        if (m_hasGap) {
            const QStringView leftOver = beginsSentence() || m_hasComma || endsWithAny(m_text, u";") ? u" ,;" : u" ";
            piece.remove(0,
                         std::ranges::find_if(piece, [=](QChar c) { return !leftOver.contains(c); }) - piece.begin());
            // Of the two dashes in "it — uh — works", one is enough.
            if (endsWithAny(m_text, u"—–") && !piece.isEmpty() && QStringView(u"—–").contains(piece.front()))
                piece = piece.sliced(1).trimmed();
            const qsizetype repeated = restartLength(m_text, piece);
            piece.remove(0, repeated);
            m_hasComma &= repeated == 0;
        }
        // The flags stay set here, so hesitations in a row make one gap: in "Um, uh, send it", the
        // capital of "Um" still reaches "send".
        if (piece.isEmpty())
            return;
        if (m_hasGap && !m_text.isEmpty() && !endsWithAny(m_text, u"\n")
            && !QStringView(u",;.!?\n").contains(piece.front())) {
            if (m_hasComma && !endsWithAny(m_text, u".!?;:—–") && needsComma(m_text, piece, m_language))
                m_text += u',';
            m_text += u' ';
        }
        m_text += std::exchange(m_raisesNext, false) ? withSentenceStart(piece) : piece;
        m_hasGap = m_hasComma = false;
    }

    void leaveOut(const QString &word, const QString &marks)
    {
        chopAny(m_text, u" \t");
        // At the start of a sentence the mark is dropped and only the capital is remembered, so
        // "Uh. Send it" doesn't begin with a period. Elsewhere the mark passes to the words
        // before: "It works, uh." becomes "It works."
        if (beginsSentence())
            m_raisesNext |= word.front().isUpper();
        else if (marks == u"." || marks.contains(u'?') || marks.contains(u'!'))
            endSentence(marks.contains(u'?') ? u'?' : marks.contains(u'!') ? u'!' : u'.');
        // Has to be read before the next line chops the comma off.
        m_hasComma |= marks.contains(u',') || endsWithAny(m_text, u",");
        chopAny(m_text, u",");
        m_hasGap = true;
    }

    QString text()
    {
        if (m_hasGap)
            chopAny(m_text, u" \t,");
        return m_text;
    }

private:
    bool beginsSentence() const { return m_text.isEmpty() || endsWithAny(m_text, u".!?\n"); }
    void endSentence(QChar mark)
    {
        chopAny(m_text, u" \t,;–—-");
        m_text += mark;
    }

    Guess m_language;
    QString m_text;
    bool m_hasGap = false;
    bool m_raisesNext = false;
    bool m_hasComma = false; ///< there was one beside what was left out
};

} // namespace

QString TranscriptFormatter::restripCoreFillers(const QString &text)
{
    const Guess language = TextLanguage::guess(text);
    Rest rest(language);
    qsizetype copied = 0;
    for (const QRegularExpressionMatch &match : FormatterRules::filler->globalMatch(text)) {
        if (!isHesitation(match, text, language))
            continue;
        rest.add(text.sliced(copied, match.capturedStart() - copied));
        rest.leaveOut(match.captured(u"word"), match.captured(u"marks"));
        copied = match.capturedEnd();
    }
    rest.add(text.sliced(copied));
    return normalizeLayout(rest.text());
}

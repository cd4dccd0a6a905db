#include "Dictation/Text/TranscriptFormatter.h"

#include "Dictation/Text/Letters.h"
#include "Dictation/Text/Tables/FormatterRules.h"
#include "Dictation/Text/TextLanguage.h"

using namespace Qt::StringLiterals;
using TextLanguage::Guess;

namespace {

/// In German and Portuguese "um" is a word.
bool isHesitation(const QRegularExpressionMatch &match, const QString &text, Guess language)
{
    if (match.captured(u"word").compare("um"_L1, Qt::CaseInsensitive) != 0 || language == Guess::English)
        return true;
    // A full stop behind it may be that of "Sortier die Liste um."
    const QString marks = match.captured(u"marks");
    const bool isSetOff =
        marks.contains(u',') || marks.contains(u'…') || marks.size() > 1 || Letters::wordCount(text) == 1;
    return language == Guess::Unclear && isSetOff;
}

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

bool isNumeral(QString word)
{
    chopAny(word, u",.!?");
    return FormatterRules::numeral->match(word).hasMatch();
}

/// How much of `next` only repeats the last words of `text`, as after "I, uh, I think". What is said twice on purpose is
/// none of it.
qsizetype restartLength(const QString &text, const QString &next)
{
    constexpr int mostWords = 3;
    for (int words = mostWords; words > 0; --words) {
        QString last = text.section(u' ', -words), first = next.section(u' ', 0, words - 1);
        chopAny(last, u",…");
        chopAny(first, u",…");
        if (last.count(u' ') == words - 1 && last.compare(first, Qt::CaseInsensitive) == 0
            && !FormatterRules::meantTwice->match(last).hasMatch() && !isNumeral(last))
            return first.size();
    }
    return 0;
}

/// Puts together what is left, so that each sentence keeps its capital and its mark.
class Rest
{
public:
    void add(QString piece)
    {
        if (m_hasGap) {
            piece = piece.mid(std::ranges::find_if(piece, [](QChar c) { return c != u' '; }) - piece.begin());
            if (beginsSentence() || endsWithAny(m_text, u",;"))
                piece =
                    piece.mid(std::ranges::find_if(piece, [](QChar c) { return c != u' ' && c != u',' && c != u';'; })
                              - piece.begin());
            if (endsWithAny(m_text, u"—–") && !piece.isEmpty() && QStringView(u"—–").contains(piece.front()))
                piece = piece.sliced(1).trimmed();
            if (const qsizetype repeated = beginsSentence() ? 0 : restartLength(m_text, piece)) {
                piece.remove(0, repeated);
                chopAny(m_text, u",…");
            }
        }
        if (piece.isEmpty())
            return;
        if (std::exchange(m_wasBetweenCommas, false) && endsWithAny(m_text, u",")) {
            const QString before = m_text.chopped(1);
            const bool isCounting = isNumeral(before.section(u' ', -1)) && isNumeral(piece.section(u' ', 0, 0));
            if (!isCounting && !FormatterRules::wantsCommaBehind->match(before).hasMatch()
                && !FormatterRules::wantsCommaBefore->match(piece).hasMatch())
                m_text = before;
        }
        if (m_hasGap && !m_text.isEmpty() && !endsWithAny(m_text, u"\n")
            && !QStringView(u",;.!?\n").contains(piece.front()))
            m_text += u' ';
        m_text += std::exchange(m_raisesNext, false) ? withSentenceStart(piece) : piece;
        m_hasGap = false;
    }

    void leaveOut(const QString &word, const QString &marks)
    {
        chopAny(m_text, u" \t");
        if (beginsSentence())
            m_raisesNext |= word.front().isUpper();
        else if (marks == u"." || marks.contains(u'?') || marks.contains(u'!'))
            endSentence(marks.contains(u'?') ? u'?' : marks.contains(u'!') ? u'!' : u'.');
        m_wasBetweenCommas = marks == u"," && endsWithAny(m_text, u",");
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

    QString m_text;
    bool m_hasGap = false;
    bool m_raisesNext = false;
    bool m_wasBetweenCommas = false;
};

} // namespace

QString TranscriptFormatter::restripCoreFillers(const QString &text)
{
    const Guess language = TextLanguage::guess(text);
    QString result = text;
    for (bool hasFiller = true; std::exchange(hasFiller, false);) {
        Rest rest;
        qsizetype copied = 0;
        for (const QRegularExpressionMatch &match : FormatterRules::filler->globalMatch(result)) {
            if (!isHesitation(match, result, language))
                continue;
            rest.add(result.sliced(copied, match.capturedStart() - copied));
            rest.leaveOut(match.captured(u"word"), match.captured(u"marks"));
            copied = match.capturedEnd();
            hasFiller = true;
        }
        rest.add(result.sliced(copied));
        result = rest.text();
    }
    return normalizeLayout(result);
}

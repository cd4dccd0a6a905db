#include "Dictation/Text/ArticulateService.h"

#include "Dictation/Text/Letters.h"
#include "Dictation/Text/Tables/ArticulateRules.h"
#include "Dictation/Text/TextLanguage.h"
#include "Dictation/Text/TranscriptFormatter.h"

using namespace Qt::StringLiterals;
using namespace ArticulateRules;

static constexpr qsizetype longestUnstructured = 89;

namespace {

/// Lets the rules pass over what must stay letter by letter: a sign that counts as a word stands for it meanwhile.
class KeptWords
{
public:
    QString takeFrom(const QString &text)
    {
        QString rest;
        qsizetype copied = 0;
        for (const QRegularExpressionMatch &match : word->globalMatch(text)) {
            const QString found = match.captured();
            if (m_words.size() == mostWords || !codeSign->match(found).hasMatch())
                continue;
            rest += text.sliced(copied, match.capturedStart() - copied) + QChar(char16_t(firstSign + m_words.size()));
            m_words << found;
            copied = match.capturedEnd();
        }
        return rest + text.sliced(copied);
    }

    QString putInto(const QString &text) const
    {
        QString whole;
        for (const QChar c : text) {
            const qsizetype index = c.unicode() - firstSign;
            whole += index >= 0 && index < m_words.size() ? m_words[index] : QString(c);
        }
        return whole;
    }

private:
    static constexpr int firstSign = 0xA000; ///< syllables of Yi: letters without a case
    static constexpr int mostWords = 1000;
    QStringList m_words;
};

} // namespace

static QString asSentence(const QString &text)
{
    const bool isOpen = !text.isEmpty() && text.back().isLetterOrNumber();
    return Letters::withFirstRaised(isOpen ? text + u'.' : text);
}

static bool isOrder(const QString &clause)
{
    return Text::isAmong(clause.section(u' ', 0, 0).toLower(), verbs);
}

/// Orders between semicolons are a list. Behind "and then" or a full stop, nobody can tell an order from the rest of a
/// thought.
static QString structureForAI(const QString &text)
{
    static const Expression separator(uR"((?i);\s*(?:(?:and|then|also|please)\s+)*)");
    const QStringList clauses = text.split(separator, Qt::SkipEmptyParts);
    if (clauses.size() < 2 || !Text::isLongerThan(text, longestUnstructured) || !std::ranges::all_of(clauses, isOrder))
        return asSentence(text);
    QStringList lines;
    for (const QString &clause : clauses.sliced(1))
        lines << QString::number(lines.size() + 1) + ". "_L1 + asSentence(clause);
    return asSentence(clauses.first()) + "\n\nRequirements:\n"_L1 + lines.join(u'\n');
}

QString ArticulateService::articulate(const QString &text)
{
    using TranscriptFormatter::format;
    if (TextLanguage::guess(text) == TextLanguage::Guess::Other)
        return text.trimmed(); // the rules know English only
    KeptWords kept;
    const QString plain =
        format(TextRule::applyAll(plainWords, format(kept.takeFrom(stammer.applied(text.trimmed())))));
    return kept.putInto(structureForAI(plain));
}

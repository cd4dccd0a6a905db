#include "Dictation/Text/ArticulateService.h"

#include "Dictation/Text/Letters.h"
#include "Dictation/Text/Tables/ArticulateRules.h"
#include "Dictation/Text/TextLanguage.h"
#include "Dictation/Text/TranscriptFormatter.h"
#include "Language/Utterance.h"
#include "Voice/SentenceEnds.h"

using namespace Qt::StringLiterals;
using namespace ArticulateRules;

static constexpr qsizetype longestUnstructured = 89;
static constexpr qsizetype longestUnclosed = 20;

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
            if (m_words.size() == mostWords || !codeSign->match(found).hasMatch() || stammer->match(found).hasMatch())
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

static QString closed(const QString &text)
{
    if (text.isEmpty() || Text::isAmong(Text::last(text, 1), {u".", u"!", u"?"}))
        return text;
    return text + (Utterance(text).isOnly(Utterance::Sense::Question) ? u'?' : u'.');
}

static QString inPlainWords(QString text)
{
    text = TextRule::applyAll(hedges, text);
    text = TextRule::applyAll(casualWords, text);
    return TextRule::applyAll(phrases, text);
}

/// Several sentences are a story or a letter: "Log files are attached" is no order to log.
static QStringList splitIntoClauses(const QString &text)
{
    const qsizetype end = SentenceEnds::first(text);
    const bool isOneSentence = end <= 0 || text.sliced(end).trimmed().isEmpty();
    return isOneSentence && !condition->match(text).hasMatch() ? text.split(clauseSeparator, Qt::SkipEmptyParts)
                                                               : QStringList(text);
}

/// The clause as an order; none if it is none.
static std::optional<QString> polishRequirement(const QString &clause)
{
    QString order = TextRule::applyAll(requestLeadIns, clause.trimmed());
    if (const auto wished = wish->match(order); wished.hasMatch()) {
        const auto verb = std::ranges::find(verbs, wished.captured(1).toLower(), &Verb::gerund);
        if (verb == std::end(verbs))
            return std::nullopt;
        order = verb->imperative.toString() + wished.captured(2);
    }
    const QString first = order.section(u' ', 0, 0).toLower();
    if (std::ranges::find(verbs, first, &Verb::imperative) == std::end(verbs))
        return std::nullopt;
    if (order.endsWith(u'?'))
        order.chop(1);
    return Letters::withFirstRaised(closed(order));
}

static QString polishSingleIntent(const QString &text)
{
    return closed(Letters::withFirstRaised(TextRule::applyAll(openings, text.trimmed())));
}

static QString structureForAI(const QString &text)
{
    const QStringList clauses = splitIntoClauses(text);
    if (clauses.size() < 2 || !Text::isLongerThan(text, longestUnstructured))
        return polishSingleIntent(text);

    QStringList lines;
    for (const QString &clause : clauses.sliced(1)) {
        const auto requirement = polishRequirement(clause);
        if (!requirement)
            return polishSingleIntent(text); // a story, not a list
        lines << QString::number(lines.size() + 1) + ". "_L1 + *requirement;
    }
    return polishSingleIntent(clauses.first()) + "\n\nRequirements:\n"_L1 + lines.join(u'\n');
}

static QString ensureStrongClose(const QString &text)
{
    return !text.contains(u'\n') && Text::isLongerThan(text, longestUnclosed) ? closed(text) : text;
}

QString ArticulateService::articulate(const QString &text)
{
    using TranscriptFormatter::format;
    if (TextLanguage::guess(text) == TextLanguage::Guess::Other)
        return text.trimmed(); // the rules know English only
    KeptWords kept;
    const QString plain = format(inPlainWords(format(kept.takeFrom(text.trimmed()))));
    return kept.putInto(ensureStrongClose(format(structureForAI(plain))));
}

#include "Dictation/Text/ArticulateService.h"

#include "Dictation/Text/Letters.h"
#include "Dictation/Text/Tables/ArticulateRules.h"
#include "Dictation/Text/Tables/FormatterRules.h"
#include "Dictation/Text/TranscriptFormatter.h"

using namespace Qt::StringLiterals;
using namespace ArticulateRules;

static constexpr qsizetype longestUnstructured = 89;
static constexpr qsizetype longestUnclosed = 20;

static QString closed(const QString &text)
{
    const bool needsPeriod = !text.isEmpty() && !Text::isAmong(Text::last(text, 1), {u".", u"!", u"?"});
    return needsPeriod ? QString(text + u'.') : text;
}

static QString inPlainWords(QString text)
{
    text = TextRule::applyAll(hedges, text);
    text = TextRule::applyAll(casualWords, text);
    text = TextRule::applyAll(phrases, text);
    return TextRule::applyAll(commasAtSentenceEnds, TextRule::applyAll(FormatterRules::strayCommas, text));
}

static QStringList splitIntoClauses(const QString &text)
{
    QStringList clauses;
    for (const QString &piece : TextRule::applyAll(clauseSeparators, text).split(u"||"_s)) {
        QString clause = piece.trimmed();
        if (clause.endsWith(u',')) // that of ", and then"
            clause.chop(1);
        if (Text::isLongerThan(clause, 2))
            clauses << clause;
    }
    return clauses;
}

static QString polishSingleIntent(const QString &text)
{
    return closed(Letters::withFirstRaised(TextRule::applyAll(openings, text.trimmed())));
}

static QString toImperativeIfPossible(const QString &text)
{
    return TextRule::applyAll(imperatives, text);
}

static QString polishRequirement(const QString &clause)
{
    return toImperativeIfPossible(TextRule::applyAll(openings, TextRule::applyAll(requirementLeadIns, clause)))
        .trimmed();
}

static QString structureForAI(const QString &text)
{
    const QStringList clauses = splitIntoClauses(text);
    if (clauses.isEmpty())
        return text;
    if (clauses.size() == 1 || !Text::isLongerThan(text, longestUnstructured))
        return polishSingleIntent(text);

    QStringList lines;
    for (const QString &clause : clauses.sliced(1)) {
        if (const QString requirement = polishRequirement(clause); !requirement.isEmpty())
            lines << QString::number(lines.size() + 1) + ". "_L1 + Letters::withFirstRaised(closed(requirement));
    }
    const QString head = polishSingleIntent(clauses.first());
    return lines.isEmpty() ? head : QString(head + "\n\nRequirements:\n"_L1 + lines.join(u'\n'));
}

static QString ensureStrongClose(const QString &text)
{
    return !text.contains(u'\n') && Text::isLongerThan(text, longestUnclosed) ? closed(text) : text;
}

QString ArticulateService::articulate(const QString &text)
{
    using TranscriptFormatter::format;
    const QString plain = format(inPlainWords(format(text.trimmed())));
    return ensureStrongClose(format(structureForAI(plain)));
}

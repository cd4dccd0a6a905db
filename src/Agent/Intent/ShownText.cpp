#include "Agent/Intent/ShownText.h"

#include "Language/Utterance.h"
#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

static const Phrase readings[] = {
    u"(translate|summarize|summarise|sum up|explain|proofread|shorten|rephrase|reword)",
    u"(reply|answer|respond) [to] (this|that|her|him|them)",
    u"(write|draft) [me] (a|an) (answer|reply|response|summary)",
    u"(übersetz[e]|fass[e] {was} zusammen|erklär[e]|beantworte)",
};
static const Phrase aText[] = {
    u"(the following|below|above)",
    (u"(this|that|these|the|my|his|her|their|a) [{kind:2}]"
     " (e-mail|mail|message|text|letter|article|page|post|log|note|paragraph|transcript|ticket|review|comment|contract|invitation)[s]"),
    u"(diese[r|s|n]|die|der|das) [{art:1}] (e-mail|mail|nachricht|text|brief|artikel)",
};

/// "Hi Bob," or "Subject: Monday".
static bool isLetter(const QString &text)
{
    static const Expression opening(
        uR"((?i)^\s*(?:(?:hi|hello|hey|dear|good (?:morning|afternoon|evening)|hallo|liebe[rs]?|guten (?:tag|morgen)|sehr geehrte[rs]?)\b[^\n]{0,60}[,!.]?\n)"
        uR"(|(?:from|to|date|subject|von|an|datum|betreff):\s))");
    return opening->match(text).hasMatch();
}

static bool isAbout(const QString &own, const QString &text)
{
    constexpr qsizetype longestQuestion = 300;
    const QString line = own.trimmed();
    if (line.isEmpty() || line.size() > longestQuestion || text.trimmed().isEmpty())
        return false;
    const Utterance said(line);
    const bool isReading = bool(said.ordersAtStart(readings));
    return (isReading || said.isOnly(Utterance::Sense::Question))
        && (isLetter(text) || said.mentions(aText) || (isReading && line.endsWith(u':')));
}

QString ShownText::leftOutOf(const QString &said)
{
    const QString all = said.trimmed();
    const qsizetype firstEnd = all.indexOf(u'\n'), lastStart = all.lastIndexOf("\n\n"_L1);
    if (firstEnd > 0 && isAbout(all.first(firstEnd), all.sliced(firstEnd)))
        return all.first(firstEnd);
    return lastStart > 0 && isAbout(all.sliced(lastStart), all.first(lastStart)) ? all.sliced(lastStart).trimmed()
                                                                                 : said;
}

bool ShownText::isIn(const QString &said)
{
    return leftOutOf(said) != said;
}

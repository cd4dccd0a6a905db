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

/// "Best regards, Ann", or her name alone.
static bool isSigned(const QString &text)
{
    static const Expression name(uR"(\n\s*\p{Lu}[\p{L}.'’-]*(?: \p{Lu}[\p{L}.'’-]*){0,2}\s*$)");
    static const Expression regards(
        uR"((?i)\n\s*(?:[\w ]{0,20}\b(?:regards|wishes|grüßen?|gruß)|best|cheers|sincerely|yours(?: \w+)?|love|thanks|mfg|lg|vg)[,.!]?\s*\n[^\n]{1,60}(?:\n[^\n]{0,60}){0,6}$)");
    constexpr qsizetype longest = 500;
    const QString end = text.last(std::min(text.size(), longest));
    return name->match(end).hasMatch() || regards->match(end).hasMatch();
}

/// Written to somebody else than the assistant or an agent: it has a sender, or greets him by a name.
static bool isToSomebodyElse(const QString &text, const QString &assistantName)
{
    static const Expression sender(
        uR"((?i)^(?=(?:[^\n]*\n){0,4}?\s*(?:from|von):)(?=(?:[^\n]*\n){0,4}?[^\n]*(?:@|(?:subject|betreff):))\s*(?:from|to|date|sent|subject|von|an|datum|gesendet|betreff):\s)"
        uR"(|^[^\n]{0,200} (?:wrote|schrieb)\b[^\n]{0,100}:\n)");
    static const Expression greeting(
        uR"(^\s*(?:(?i:dear|liebe[rs]?|sehr geehrte[rs]?)((?: [\p{L}.'’-]+){1,5}))"
        uR"(|(?i:hi|hello|hey|good (?:morning|afternoon|evening)|hallo|guten (?:tag|morgen))((?: \p{Lu}[\p{L}.'’-]*){0,3}|(?i: (?:all|team|everyone|everybody|folks|guys)))) ?[,!]?[ \t]*\n)");
    static const Phrase assistants[] = {u"({agent}|chatgpt|gpt|gemini|assistant|computer|ai|vessa|ilvane|there|world)"};
    if (sender->match(text).hasMatch())
        return true;
    const QRegularExpressionMatch greeted = greeting->match(text);
    const QString whom = QString(greeted.captured(1) + greeted.captured(2)).trimmed();
    const bool isAssistant =
        whom.isEmpty() || Phrase::in(assistants, whom) || whom.compare(assistantName, Qt::CaseInsensitive) == 0;
    return greeted.hasMatch() && (!isAssistant || isSigned(text));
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

QString ShownText::leftOutOf(const QString &said, const QString &assistantName)
{
    const QString all = said.trimmed();
    for (const qsizetype end : {all.indexOf(u'\n'), all.indexOf("\n\n"_L1)}) {
        if (end > 0
            && (isAbout(all.first(end), all.sliced(end))
                || (!isLetter(all) && isToSomebodyElse(all.sliced(end), assistantName))))
            return all.first(end);
    }
    if (const qsizetype start = all.lastIndexOf("\n\n"_L1); start > 0) {
        const QString text = all.first(start), own = all.sliced(start).trimmed();
        if (isAbout(own, text) || (isToSomebodyElse(text, assistantName) && isSigned(text) && !isSigned(all)))
            return own;
    }
    return isToSomebodyElse(all, assistantName) ? QString() : said;
}

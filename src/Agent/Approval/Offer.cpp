#include "Agent/Approval/Offer.h"

#include "Agent/Approval/IslandConfirmPolicy.h"
#include "Language/Utterance.h"
#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

const Phrase offers[] = {
    u"(shall|should|may|can|could) i",
    u"(do you want|would you like|want|would it help|is it (ok|okay|all right|fine)) [for] me to",
    u"is it (ok|okay|all right|fine) if i",
    u"(soll|darf|kann) ich",
    u"(möchtest du|willst du|möchten sie) dass ich",
};
const Phrase opensQuestion = u"({asks}|whom|wem|wen)"; // "Which of them shall I send?" wants more than a yes
/// Then it is Ann's: "Ann asks, may I …?" and "May I …, Ann asks?"
const Phrase asksForOthers[] = {
    u"… (asks|asked|is asking|wonders|(wants|would like) to know|fragt|(will|möchte) wissen) [{whom:2}]",
    u"… (writes|wrote|says|said|schreibt|schrieb|sagt)",
};
/// Only at the start. Some ask for what was spoken of before.
const Phrase requestsForLeave[] = {
    u"(do you want|would you like) [(it|that|this|them) ?(in|into|on|to|as)]",
    u"[is] (it|this|that|all) (ok|okay|all right|fine|good) [with you|for you|so]",
    u"(ok|okay|all right|sounds good|einverstanden|in ordnung|ja)",
    u"do you (approve|allow) [it|this|that]",
    u"(ready|ok|okay) to",
};
/// One of several that were offered, or what was spoken of.
const Phrase choices[] = {
    u"[{yes}] [please] [(take|do|use|i'd like|i want|i'll take)] [the|option|number|das|die|den]"
    " (first|second|third|last|former|latter|{number}|{digits}|erste|zweite|dritte|letzte)[n|s|r] [one|option] [please|bitte]",
    u"[{yes}] (both|all) [of (them|those)] [please]",
    u"[{yes}] [please] (add|book|cancel|change|create|delete|make|move|note|put|save|schedule|send|set|write)"
    " (it|that|this|them|those|one) [down|in|there] [please|now|then]",
};

QStringList Offer::questionsOf(const QString &text)
{
    static const Expression end(uR"((?<=[.!:?])\s+|(?<=[？؟。])|\n)");
    static const Expression sign(uR"([?？؟]\W*$)");
    QStringList questions = text.split(end).filter(sign);
    return questions.replaceInStrings(sign, u""_s);
}

std::optional<QString> Offer::in(const QString &question)
{
    if (const Phrase::Match offer = Phrase::in(offers, question)) {
        const QString before = question.first(offer.start()), offered = question.sliced(offer.end()).trimmed();
        const bool isReported =
            Phrase::whole(asksForOthers, before.trimmed()) || Phrase::whole(asksForOthers, offered.section(u',', 1));
        return isReported || opensQuestion.in(before.section(u',', -1)) ? std::nullopt : std::optional(offered);
    }
    if (const Phrase::Match leave = Phrase::atStart(requestsForLeave, question))
        return question.sliced(leave.end()).trimmed();
    return std::nullopt;
}

/// "The calendar, please".
static bool isChosenByName(const QString &offer, const QString &said)
{
    static const Phrase besides = u"(yes|ok|okay|the|my|in|into|to|as|a|an|please|ja|bitte|die|den|als)";
    QStringList chosen = Utterance::wordsOf(said.toLower());
    chosen.removeIf([](const QString &word) { return bool(besides.whole(word)); });
    const QStringList offered = Utterance::wordsOf(offer.toLower());
    return !chosen.isEmpty()
        && std::ranges::all_of(chosen, [&](const QString &word) { return offered.contains(word); });
}

/// The last question of 'Ann asks: "Shall I book a table?"' is hers.
static bool isQuoted(const QString &answer, const QString &question)
{
    static const Expression before(uR"((?:^|\n)\s*>[^\n]*$|[:"“„«]\s*$)"), after(uR"(^[?？؟][\s*_]*["”“»])");
    const qsizetype start = answer.lastIndexOf(question);
    return before->match(answer.first(start)).hasMatch() || question.startsWith(u'>')
        || after->match(answer.sliced(start + question.size())).hasMatch();
}

QString Offer::takenUp(const QString &answer, const QString &said)
{
    const QStringList questions = questionsOf(answer);
    if (questions.isEmpty() || isQuoted(answer, questions.constLast()))
        return {};
    const QString offer = in(questions.constLast()).value_or(QString());
    const bool isWanted = IslandConfirmPolicy::speechDecision(said) == IslandConfirmPolicy::Speech::Approve
        || Utterance(said).takenBy(choices) || isChosenByName(offer, said);
    return isWanted ? offer : QString();
}

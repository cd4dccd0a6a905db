#include "Agent/Approval/IslandConfirmPolicy.h"

#include "Language/Utterance.h"
#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

// As `Utterance::wordsOf` gives them: "don't" is one word.
const Phrase approvals = u"(yes|y|yep|yeah|yup|okay|ok|sure|fine|sounds good"
                         "|{go-ahead}|confirm|allow tools|allow|approve tools|approve|ja|oui)*";
const Phrase refusals = u"(nope|non|no|n|nah|nein|cancel|dont [do (it|that)]|[ok|okay|wait] stop [it|that]|never mind"
                        "|nevermind|dismiss|not now|(forget|leave) it)*";
const Phrase acknowledgements = u"(okay|ok|sure|fine|sounds good)*"; // with thanks, they end a talk

IslandConfirmPolicy::Speech IslandConfirmPolicy::speechDecision(const QString &text)
{
    constexpr qsizetype longestAnswer = 60;
    static const Expression hesitation(uR"(^\W*(u+h+m*|u+m+|erm+|[äö]h+m*)\b)"); // after "Yes" it may be a doubt
    static const Expression courtesy(uR"(\b(please|pls|plz|thanks|thank you|bitte|danke)\b)");
    // "No errors in the log" withdraws a card for nothing, which costs one more question; a missed refusal costs more. But
    // "No new mail?" only asks, and would end the work on the question before it.
    static const Expression refusesFirst(
        uR"(^\W*(no(pe)?|nah|nein|non|never ?mind)\b(?!-\w| (problem|worries)|\. ?(\d|of\b)| [^.!,]*\?))");
    const QString said = text.toLower().remove(hesitation);
    const QString answer =
        Utterance::wordsOf(said.first(std::min(said.size(), longestAnswer)).remove(courtesy)).join(u' ');
    if (answer.isEmpty())
        return Speech::None;
    static const Expression thanks(uR"(\b(thanks|thank you|danke)\b)");
    const bool endsTalk = said.contains(thanks) && acknowledgements.whole(answer);
    if (said.size() <= longestAnswer && !said.contains(u'?') && !endsTalk && approvals.whole(answer))
        return Speech::Approve;
    if (said.size() <= longestAnswer && refusals.whole(answer))
        return Speech::Deny;
    return said.contains(refusesFirst) ? Speech::Instead : Speech::None;
}

QString IslandConfirmPolicy::footnote(const IslandConfirm &card, std::chrono::seconds remaining)
{
    QStringList parts{card.takesWords() ? u"say or click Yes"_s : u"click Yes"_s};
    if (card.kind == IslandConfirm::Kind::Mail)
        parts.prepend("From "_L1 + card.reason);
    if (card.waitingBehind > 0)
        parts << (card.waitingBehind == 1 ? u"1 more waits"_s : u"%1 more wait"_s.arg(card.waitingBehind));
    if (card.expiresAt.isValid() && remaining < std::chrono::minutes(1))
        parts << u"%1 s left"_s.arg(remaining.count());
    return parts.join(u" · "_s);
}

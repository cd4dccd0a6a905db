#include "Agent/Approval/IslandConfirmPolicy.h"

#include "Language/Phrase.h"

using namespace Qt::StringLiterals;

const Phrase refusals[] = {
    u"(no way|no|nope|nah|nein|never mind|nevermind|never|cancel|stop|dismiss|abort)",
    u"(don't|dont|do not) !(know|ask|wait|worry|stop|hesitate|care|mind|forget|think|understand|see|get)[ {rest}]",
    u"not (now|yet|today|again|so fast|like (this|that)|at all)",
    u"not !(… (but|instead|rather)) (the|this|that|these|those|my|our|on|in|into|to|from|with|for) {rest}",
    u"(absolutely|certainly|definitely|of course|better|i'd rather|i would rather|please) not",
    u"(i|we) (said|say) (no|stop|wait)",
    u"(wait|hold on|hang on) [a (second|sec|minute|moment|bit)]",
    u"(leave|skip|forget) (it|that|this)",
    u"(auf keinen fall|lieber nicht|nicht (jetzt|so|das)|warte|halt|stopp|lass (das|es)|abbrechen)",
};
const Phrase approvals[] = {
    u"(go ahead|go for it|of course|please do|do (it|that)|yes|yep|yeah|yup|ok|okay|sure|confirm|allow[ed]|approve[d]|ja)",
};
const Phrase courtesies[] = {u"(thank you|thanks|please|tools|it|that|this|now|bitte)"};

static QString withoutSigns(QString words)
{
    const auto letter = std::ranges::find_if(words, [](QChar character) { return character.isLetterOrNumber(); });
    return words.sliced(letter - words.begin());
}

static bool takeFirst(QString &words, std::span<const Phrase> phrases)
{
    const Phrase::Match match = Phrase::atStart(phrases, words);
    if (match)
        words = withoutSigns(words.sliced(match.end()));
    return bool(match);
}

IslandConfirmPolicy::Speech IslandConfirmPolicy::speechDecision(const QString &text)
{
    constexpr qsizetype longestAnswer = 200;
    bool approves = false, denies = false;
    for (QString rest = withoutSigns(text.first(std::min(text.size(), longestAnswer))); !rest.isEmpty();) {
        if (takeFirst(rest, refusals))
            denies = true;
        else if (takeFirst(rest, approvals))
            approves = true;
        else if (!takeFirst(rest, courtesies))
            return Speech::None; // "yes, but only in lantern" is for the brain
    }
    return denies ? Speech::Deny : approves && text.size() <= longestAnswer ? Speech::Approve : Speech::None;
}

QString IslandConfirmPolicy::footnote(const IslandConfirm &card, std::chrono::seconds remaining)
{
    QStringList parts{card.kind == IslandConfirm::Kind::Mail ? "From "_L1 + card.reason : card.tool};
    if (card.waitingBehind > 0)
        parts << (card.waitingBehind == 1 ? u"1 more waits"_s : u"%1 more wait"_s.arg(card.waitingBehind));
    if (card.expiresAt.isValid() && remaining < std::chrono::minutes(1))
        parts << u"%1 s left"_s.arg(remaining.count());
    return parts.join(u" · "_s);
}

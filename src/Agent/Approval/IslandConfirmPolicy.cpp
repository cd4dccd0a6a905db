#include "Agent/Approval/IslandConfirmPolicy.h"

#include "Agent/Approval/Offer.h"
#include "Language/Utterance.h"

using namespace Qt::StringLiterals;

const Phrase refusals[] = {
    u"!(no (problem|worries)) ((no|hell) (way|no|need)|no|nope|nah|nein|nee|non|never mind|nevermind|never|cancel|stop|dismiss"
    "|abort|reject[ed]|den(y|ied))",
    u"(don't|dont|do not) !(know|ask|wait|worry|stop|hesitate|care|mind|forget|think|understand|see|get)[ {rest}]",
    u"not (now|yet|today|again|really|necessary|so fast|like (this|that)|at all)",
    u"not !(… (but|instead|rather)) (the|this|that|these|those|my|our|on|in|into|to|from|with|for) {rest}",
    u"(absolutely|certainly|definitely|of course|better|rather|i'd rather|i would rather|please) not",
    u"(i|we) (said|say) (no|stop|wait)",
    u"(i|we) (don't|dont|do not) (want (that|this|it|to)|think so)",
    u"let's not [do (that|this|it)]",
    u"(i|we)['ve| have] changed (my|our) mind",
    u"(i'd|i would) rather you (didn't|did not)",
    u"[that's|that is|it's|it is|this is] ([the] wrong [one|file|folder|agent|project]|a bad idea|not (right|a good idea|what i (meant|want|wanted|said)))",
    u"(leave|skip|forget) [about] (it|that|this) [alone|be]",
    u"(auf keinen fall|(lieber|bloß|besser|bitte|natürlich) nicht|nicht (jetzt|so|das)|lass (das|es)|abbrechen)",
    u"(mach|tu|schick[e]|send[e]|sag[e]|schreib[e]|speicher[e]) (das|es) [bitte|lieber] nicht [ab]",
};
/// A no by themselves, but not before a question.
const Phrase pauses[] = {u"(wait|hold on|hang on|warte|halt|stopp) [a (second|sec|minute|moment|bit)]"};
const Phrase approvals[] = {
    u"(yes|yeah|yep) (i do|you (may|can|should))",
    u"(go ahead|go for it|of course|please do|do (it|that)|yes|yep|yeah|yup|ok|okay|sure|confirm|allow[ed]|approve[d]|ja)",
    u"(sounds good|all right|alright|absolutely|definitely|certainly|proceed)",
    u"(einverstanden|in ordnung|(mach|tu) (das|es)|[na] klar|gern[e]|natürlich|oui|d'accord|vas-y)",
};
const Phrase courtesies[] = {
    u"(thank you|thanks|please|sorry|tools|it|that|this|now|why not|no (problem|worries)|bitte|danke|merci|hm|hmm|uh|um|oh|well"
    "|actually)",
};
/// He wants something else, also if all of it reads as a refusal.
const Phrase replacements[] = {
    u"(not|don't|dont|do not) … (but|instead|rather) {more}",
    u"!((can|could|may) (i|we|it|they)) … instead[ of {more}]",
};
const Phrase changes[] = {
    u"(no|nope|nah|nein) ?(i|you|we|it|that|this|the|just|only|please|to|in|use|take|do|make|send|write|put|let|leave|keep|"
    "call|name|open|run|tell|ask|save|add|try) {more}",
    u"(i|we) (don't|dont|do not) want {more}",
    u"[actually] (make|call|name|put|save|write|send|change) it !(so|happen|please|now|then|anyway|already) {more}",
    u"(yes|yeah|yep|ok|okay|sure|sounds good) but !(why|what|how|who|where|when|is|does|did|will) {more}",
};

/// Whoever asks and whoever answers may call the same by different names.
constexpr QStringView deeds[] = {
    u" send sent tell ask hand give forward schick schicke schicken sag sagen gib geben ",
    u" write save create put make store add note schreib schreibe schreiben speichern ",
    u" replace overwrite write save ersetzen ",
    u" run execute ",
    u" set start ",
    u" draft write ",
    u" fill ",
    u" arrange tile ",
    u" cancel ",
    u" open show öffne öffnen ",
    u" press click ",
    u" stop interrupt halt pause stoppen ",
};
const Phrase smallWords =
    u"(a|an|the|to|into|in|on|over|down|for|of|it|this|that|them|him|her|now|then|again|please|go|ahead|and|do|so|with|order"
    "|message|task|right|away|das|dem|den|der|die|an|ab|es|jetzt|bitte)";

static bool isDeedOf(const QString &question, const QString &word)
{
    const QString asked = question.section(u' ', 0, 0).toLower();
    return std::ranges::any_of(deeds, [&](QStringView same) {
        return same.contains(u' ' + asked + u' ') && same.contains(u' ' + word + u' ');
    });
}

static bool isWordOf(const QString &question, const QString &word)
{
    return smallWords.whole(word) || isDeedOf(question, word)
        || Utterance::wordsOf(question.toLower()).contains(word == "my"_L1 ? u"your"_s : word);
}

static QString withoutSigns(QString words)
{
    const auto letter = std::ranges::find_if(words, [](QChar character) { return character.isLetterOrNumber(); });
    return words.sliced(letter - words.begin());
}

static bool takeFirst(QString &words, std::span<const Phrase> phrases)
{
    const Phrase::Match match = Phrase::atStart(phrases, words);
    if (match)
        words = words.sliced(match.end());
    return bool(match);
}

/// Of "send it to Codex", if that is what the card asks. "Cancel!" says no, though, also to "Cancel a reminder?"
static bool takeAskedWord(QString &words, const QString &question, bool hasDeed, bool hasYes)
{
    static const Phrase next = u"{name-word}";
    const Phrase::Match match = next.atStart(words);
    const QString word = words.first(std::max<qsizetype>(match.end(), 0)).toLower();
    const bool isRefused = Phrase::atStart(refusals, words).end() > word.size(); // "do not do it"
    if (question.isEmpty() || word.isEmpty() || isRefused || (word == "cancel"_L1 && !hasYes)
        || !(hasDeed ? isWordOf(question, word) : isDeedOf(question, word)))
        return false;
    words = words.sliced(match.end());
    return true;
}

/// As in "no, the other one", and not in "no problem".
static bool isNextClause(const QString &rest)
{
    const QString signs = rest.chopped(withoutSigns(rest).size());
    return std::ranges::any_of(signs, [](QChar sign) { return !sign.isSpace(); });
}

IslandConfirmPolicy::Speech IslandConfirmPolicy::speechDecision(const QString &text, const QString &question)
{
    constexpr qsizetype longestAnswer = 200;
    const QString answer = withoutSigns(text.first(std::min(text.size(), longestAnswer)));
    const bool replaces = Phrase::whole(replacements, answer) && !Utterance(answer).isOnly(Utterance::Sense::Question);
    bool approves = false, asksBack = false, denies = false, refusesFirst = false, hasDeed = false;
    for (QString rest = answer; !rest.isEmpty(); rest = withoutSigns(rest)) {
        if (takeAskedWord(rest, question, hasDeed, approves)) {
            approves = hasDeed = true;
            asksBack = asksBack || rest.startsWith(u'?');
        } else if (takeFirst(rest, refusals)) {
            denies = true;
            refusesFirst = refusesFirst || isNextClause(rest);
        } else if (takeFirst(rest, pauses)) {
            denies = true;
        } else if (takeFirst(rest, approvals)) {
            approves = true;
            asksBack = asksBack || rest.startsWith(u'?'); // he wants to be told more
        } else if (!takeFirst(rest, courtesies)) {
            return refusesFirst || replaces || Phrase::whole(changes, answer) ? Speech::Instead : Speech::None;
        }
    }
    if (denies)
        return replaces ? Speech::Instead : Speech::Deny;
    return approves && !asksBack && text.size() <= longestAnswer ? Speech::Approve : Speech::None;
}

bool IslandConfirmPolicy::asksTheSame(const IslandConfirm &card, const QString &question)
{
    const auto offer = Offer::in(question);
    const QString asked = card.question + u' ' + card.detail;
    const QStringList words = Utterance::wordsOf(offer.value_or(question).toLower());
    return (offer || isDeedOf(asked, words.value(0))) // "Send it?"
        && std::ranges::all_of(words, [&](const QString &word) { return isWordOf(asked, word); });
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

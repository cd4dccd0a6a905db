#include "Agent/Approval/IslandConfirmPolicy.h"

#include "Agent/Approval/Offer.h"
#include "Language/Utterance.h"

using namespace Qt::StringLiterals;

const Phrase refusals[] = {
    u"!(no (problem|worries)) ((no|hell) (way|no|need)|no|nope|nah|n|nein|nö|nee|non|never mind|nevermind|never|cancel|stop|dismiss"
    "|abort|reject[ed]|den(y|ied)|decline[d]|scratch that|hold off)",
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
    u"(auf keinen fall|(lieber|bloß|besser|bitte|natürlich) nicht|nicht (jetzt|so|das)|noch nicht|lass (das|es)|abbrechen)",
    u"(mach|tu|schick[e]|send[e]|sag[e]|schreib[e]|speicher[e]) (das|es) [bitte|lieber] nicht [ab]",
};
/// A no by themselves, but not before a question.
const Phrase pauses[] = {u"(wait|hold on|hang on|warte|halt|stopp) [a (second|sec|minute|moment|bit)|mal]"};
/// To "Stop what Codex is doing?"
const Phrase goOns[] = {
    u"[just] ({go-on}|(let|leave|keep) (him|her|it|them|{agent})[ {rest}]|(don't|dont|do not) stop[ {rest}])",
    u"([mach] weiter[machen]|lass (ihn|sie|es|laufen)[ {rest}])",
};
const Phrase approvals[] = {
    u"[{yes}|of course] (i (do|agree|approve)|i('m| am) sure|you (may|can|should))",
    u"{yes} to (both|all) [of them]",
    u"({yes} [thing]|{go-ahead}|go|of course|please do|(let's|lets) (do (it|that)|go)|proceed)",
    u"(alright|all right|confirm[ed]|accept[ed]|allow[ed]|approve[d]|agreed|absolutely|definitely|certainly|exactly|correct|right|good idea|by all means)",
    u"[(that|this|it)] sounds ({fine}|like a plan) [to me]",
    u"(einverstanden|in ordnung|auf jeden fall|von mir aus|jo|jawohl|(mach|tu) (das|es|mal)|[na] klar|gern[e]|natürlich|genau|los|kannst du [gern[e]] machen)",
    u"(oui|d'accord|vas-y)",
};
/// Of what is asked. After "Stop what Codex is doing?" it may be of that, and then he wants it to go on.
const Phrase judgements[] = {
    u"[(that|this|it)] looks ({fine}|like a plan) [to me]",
    u"(that|this)('s|s| is|'d be| would be| will be) [all|just|quite|perfectly|absolutely] ({fine}|correct|the one) [(by|with|for) me]",
    u"(that works|fine) [(by|with|for) me]",
    u"i('m| am) ({fine}|happy) with (that|this|it)",
    u"([das] passt [so|schon]|das (ist|wäre) (gut|ok|okay|in ordnung|richtig) [so])",
};
const Phrase courtesies[] = {
    u"(thank you [very much]|thanks [a lot]|please|sorry|bitte|danke|merci|if you (want|like)|no (problem|worries)|why not)",
    u"(it|that|this|tools|now|immediately|quickly|asap|as soon as possible|sofort|[just] this once|just)",
    u"(good|great|perfect|cool|nice|excellent|super|hm|hmm|uh|um|oh|well|actually)",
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
    u"{yes} [only|just|nur] (to|an) [the|den] {agent} [{more}]",
    u"({yes}|sounds good) but !(why|what|how|who|where|when|is|does|did|will) {more}",
};

/// Behind a yes.
const Phrase postponements[] = {
    u"[but|aber] [only|just|maybe|erst] (later|soon|tomorrow|tonight|not (now|yet|today)|in (a|{number}|{digits})|at {digits}"
    "|when|once|after|before|if !(you (want|like))|unless|until|as soon as !(possible))",
    u"[aber] [erst] (später|gleich|morgen|wenn|sobald|nachdem|falls)",
};

/// Whoever asks and whoever answers may call the same by different names.
constexpr QStringView deeds[] = {
    u" send sent tell ask hand give forward schick schicke schicken abschicke abschicken sende senden sag sagen gib geben ",
    u" write save create put make store add note schreib schreibe schreiben speichern ",
    u" replace overwrite write save ersetzen ",
    u" run execute ",
    u" set start ",
    u" draft write ",
    u" fill ",
    u" arrange tile ",
    u" cancel ",
    u" open start launch show öffne öffnen starte starten ",
    u" press click ",
    u" stop interrupt halt pause kill end abort stopp stoppen ",
};
const Phrase smallWords =
    u"(a|an|the|my|your|one|only|just|to|into|in|on|over|down|for|of|it|this|that|them|him|her|now|then|again|please|go|ahead"
    "|and|do|so|with|order|message|task|right|away|das|dem|den|der|die|an|ab|es|ihn|jetzt|bitte)";

const Phrase theOneAskedAbout = u"(it|him|her|them|es|ihn)";

static bool isDeedOf(const QString &question, const QString &word)
{
    const QString asked = question.section(u' ', 0, 0).toLower();
    return std::ranges::any_of(deeds, [&](QStringView same) {
        return same.contains(u' ' + asked + u' ') && same.contains(u' ' + word + u' ');
    });
}

static bool isWordOf(const QString &question, const QString &word)
{
    return smallWords.whole(word) || isDeedOf(question, word) || Utterance::wordsOf(question.toLower()).contains(word);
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

/// Of "send it to Codex" or "yes, to Codex", if that is what the card asks.
static QString takeAskedWord(QString &words, const QString &question, bool hasDeed, bool hasYes)
{
    static const Phrase next = u"{name-word}", asking = u"({asks}|is)"; // "ok, what is Codex doing"
    const Phrase::Match match = next.atStart(words);
    const QString word = words.first(std::max<qsizetype>(match.end(), 0)).toLower();
    const auto isLonger = [&](std::span<const Phrase> phrases) { // "do not do it", "of course"
        return Phrase::atStart(phrases, words).end() > word.size();
    };
    const bool isAsked =
        isDeedOf(question, word) || (isWordOf(question, word) && (hasDeed || (hasYes && !asking.whole(word))));
    if (question.isEmpty() || word.isEmpty() || !isAsked || isLonger(refusals) || isLonger(approvals))
        return {};
    words = words.sliced(match.end());
    return word;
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
    bool approves = false, asksBack = false, denies = false, refusesFirst = false, hasDeed = false, judges = false;
    bool mayRefuse = false; // "Stop!" to "Stop Codex?", but not "stop Codex"
    const bool isStop = isDeedOf(question, u"stop"_s);
    for (QString rest = answer; !rest.isEmpty(); rest = withoutSigns(rest)) {
        if (approves && !denies && Phrase::atStart(postponements, rest))
            return Speech::Unclear;
        if (isStop && takeFirst(rest, goOns)) {
            denies = true;
            continue;
        }
        if (const QString word = takeAskedWord(rest, question, hasDeed, approves); !word.isEmpty()) {
            if (!approves)
                mayRefuse = Phrase::whole(refusals, word) || Phrase::whole(pauses, word);
            else if (theOneAskedAbout.whole(word) || (!smallWords.whole(word) && !isDeedOf(question, word)))
                mayRefuse = false;
            approves = true;
            hasDeed = hasDeed || isDeedOf(question, word);
            asksBack = asksBack || rest.startsWith(u'?');
        } else if (takeFirst(rest, refusals)) {
            if (mayRefuse) // "Stop that, it's wrong"
                return Speech::Unclear;
            denies = true;
            refusesFirst = refusesFirst || isNextClause(rest);
        } else if (takeFirst(rest, pauses)) {
            denies = true;
        } else if (const bool isJudged = takeFirst(rest, judgements); isJudged || takeFirst(rest, approvals)) {
            judges = judges || isJudged;
            approves = approves || !isJudged || !isStop;
            asksBack = asksBack || rest.startsWith(u'?'); // he wants to be told more
        } else if (!takeFirst(rest, courtesies)) {
            static const Phrase yes = u"{yes}", oneWord = u"{name-word}"; // "yes, to codecs", as a recognizer hears it
            if (refusesFirst || replaces || Phrase::whole(changes, answer))
                return Speech::Instead;
            return yes.atStart(answer) && !denies && oneWord.whole(rest) ? Speech::Unclear : Speech::None;
        }
    }
    if (denies)
        return replaces ? Speech::Instead : Speech::Deny;
    if (asksBack || !(approves || judges) || text.size() > longestAnswer)
        return Speech::None;
    return mayRefuse || !approves ? Speech::Unclear : Speech::Approve;
}

bool IslandConfirmPolicy::asksTheSame(const IslandConfirm &card, const QString &question)
{
    const auto offer = Offer::in(question);
    const QString asked = card.question + u' ' + card.detail;
    const QStringList words = Utterance::wordsOf(offer.value_or(question).toLower());
    return (offer || isDeedOf(asked, words.value(0))) // "Send it?"
        && std::ranges::all_of(words, [&](const QString &word) { // "Shall I proceed?"
               return isWordOf(asked, word) || Phrase::whole(approvals, word);
           });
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

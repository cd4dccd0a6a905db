/*
 * Decides whether a finished turn gets judged, and how thoroughly. The signs are the user's words,
 * the tools and skill that were used, and the wording and length of the reply. `shouldAutoVerify`
 * puts the settings and an explicit request first, then the exclusions, and last the depth from
 * `blastRadiusOf`. Nothing is kept between calls.
 */
#include "Agent/Verifier/WorkVerifier.h"

#include "Platform/Text.h"
#include "Sessions/Questions/SessionVoiceControlQuestions.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;
using WorkVerifier::Work;

namespace {

// Used in two ways: `isAboutLastAnswer` holds them against the utterance, `userAskedToVerify`
// against one clause at a time.
const Phrase verdictOrders[] = {
    (u"(verify|validate|judge|grade|qa|audit|check|review|double-check|fact-check) {last-answer}"
     " [again|carefully|now] [please]"),
};
const Phrase verdictQuestions[] = {
    u"is {last-answer} [really|actually] correct",
    u"does {last-answer} [really|actually] look (right|correct)",
};

const Phrase statusAsks[] = {u"(git status|working-tree|repo status)"};
const Phrase codingAsks[] = {
    u"(implement|refactor|execute the plan|continue_session|paste into|write a|edit the|create a pr)",
};
const Phrase explainAsks[] = {
    u"({read}|summary|overview|tell me about)",
    u"({whats}|what does|how (does|do i|to))",
};

// `userText` may carry the words of a page, which must not count as the user's request, so
// `ownWords` goes first if it is set.
Utterance saidFor(const Work &work)
{
    return {work.ownWords.value_or(work.userText)};
}

// Only the turn's tool names are lowered here, so `names` should be given in lower case.
bool usedAny(const Work &work, std::initializer_list<QStringView> names)
{
    return std::ranges::any_of(work.tools,
                               [names](const QString &tool) { return Text::isAmong(tool.toLower(), names); });
}

bool isReadOnlyStatusWork(const Work &work, const Utterance &said)
{
    return work.skillId.value_or(QString()).contains("repo.status"_L1)
        || usedAny(work, {u"cli_git_status", u"git_status"}) || said.mentions(statusAsks);
}

// The limit keeps long reports out: "Sent it to the window" counts, a reply of 900 characters with
// the same words doesn't.
bool isOperationalHandoff(const QString &reply)
{
    return !Text::isLongerThan(reply, 899)
        && Text::containsAny(reply.toLower(),
                             {u"sent that", u"sent it", u"sent this", u"pasted into", u"pasted that", u"handed off",
                              u"opened grok", u"opened cursor", u"opened the window"});
}

bool isCodingActionAsk(const Utterance &said)
{
    return bool(said.orders(codingAsks));
}

// A single used tool rules this out, and so does a coding order: "write a summary" mentions an
// explain word but orders writing.
bool isPureExplainReadAsk(const Work &work, const Utterance &said)
{
    return work.tools.isEmpty() && !isCodingActionAsk(said) && said.mentions(explainAsks);
}

// The first rule that fits wins, so their order matters. A turn that ran both `git_status` and
// `write_file` is Light, as the status rule comes before the Hard one.
WorkVerifier::Depth blastRadiusOf(const Work &work, const Utterance &said)
{
    using enum WorkVerifier::Depth;
    const QString skill = work.skillId.value_or(QString()).toLower();
    if (isReadOnlyStatusWork(work, said) || isOperationalHandoff(work.reply))
        return Light;
    if (isCodingActionAsk(said) || (skill.contains("repo"_L1) && !work.tools.isEmpty())
        || usedAny(work, {u"write_file", u"write", u"edit", u"continue_session", u"run_agent_task"}))
        return Hard;
    // Shell work turns Standard from 800 characters of reply, other work from 400 (the last line).
    if (usedAny(work, {u"bash", u"shell"}))
        return Text::isLongerThan(work.reply, 799) ? Standard : Light;
    if (Text::containsAny(skill, {u"note", u"memory"}) || usedAny(work, {u"notes_create", u"notes_search"})
        || isPureExplainReadAsk(work, said))
        return Light;
    return Text::isLongerThan(work.reply, 399) ? Standard : Light;
}

} // namespace

bool WorkVerifier::isAboutLastAnswer(const Utterance &said)
{
    return said.takenBy(verdictOrders) || said.takenBy(verdictQuestions);
}

// Goes clause by clause, so the order to check may follow another order. The questions in
// `verdictQuestions` don't count here.
bool WorkVerifier::userAskedToVerify(const Utterance &said)
{
    return std::ranges::any_of(said.clauses(), [](const Utterance::Clause &clause) {
        return clause.sense == Utterance::Sense::Order && Phrase::whole(verdictOrders, clause.text);
    });
}

bool WorkVerifier::isHudEvidenceReadPrompt(const QString &userText)
{
    return Text::containsAny(userText,
                             {u"Underlay window evidence:", u"[Floating Vessa", u"Floating Vessa underlay",
                              u"SCREEN ANALYSIS", u"[HUD browser"});
}

WorkVerifier::Depth WorkVerifier::blastRadius(const Work &work)
{
    return blastRadiusOf(work, saidFor(work));
}

bool WorkVerifier::shouldAutoVerify(const Work &work)
{
    using namespace BrillhavenSettings;
    if (!verificationEnabled() || isHudEvidenceReadPrompt(work.userText))
        return false;
    const Utterance said = saidFor(work);
    if (userAskedToVerify(said))
        return true;
    // These turns are ruled out before the depth is looked at, as `verificationIncludeLight()`
    // would otherwise let the Light ones among them through.
    if (!verificationAutoTrigger() || SessionVoiceControl::looksLikeSessionOverviewQuery(said)
        || isReadOnlyStatusWork(work, said) || isOperationalHandoff(work.reply) || isPureExplainReadAsk(work, said))
        return false;
    return blastRadiusOf(work, said) != Depth::Light || verificationIncludeLight();
}

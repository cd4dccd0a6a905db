#include "Agent/Verifier/WorkVerifier.h"

#include "Agent/Verifier/VerifierPhrases.h"
#include "Platform/Text.h"
#include "Sessions/Questions/SessionVoiceControlQuestions.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;
using WorkVerifier::Work;

static bool usedAny(const Work &work, std::initializer_list<QStringView> names)
{
    return std::ranges::any_of(work.tools,
                               [names](const QString &tool) { return Text::isAmong(tool.toLower(), names); });
}

static bool looksLikeVerificationHarnessWork(const QString &lower)
{
    return Text::containsAny(lower, VerifierPhrases::harnessTopics)
        && Text::containsAny(lower, VerifierPhrases::harnessTasks);
}

static bool isReadOnlyStatusWork(const Work &work)
{
    return work.skillId.value_or(QString()).contains("repo.status"_L1)
        || usedAny(work, {u"cli_git_status", u"git_status"})
        || Text::containsAny(work.userText.toLower(), {u"git status", u"working tree", u"repo status"});
}

static bool isOperationalHandoff(const QString &reply)
{
    return !Text::isLongerThan(reply, 899) && Text::containsAny(reply.toLower(), VerifierPhrases::handoffs);
}

static bool isCodingActionAsk(const QString &userText)
{
    return Text::containsAny(userText.toLower(), VerifierPhrases::codingAsks);
}

static bool isPureExplainReadAsk(const Work &work)
{
    return work.tools.isEmpty() && !isCodingActionAsk(work.userText)
        && Text::containsAny(work.userText.toLower(), VerifierPhrases::explainAsks);
}

bool WorkVerifier::userAskedToVerify(const QString &userText)
{
    const QString text = userText.trimmed().toLower();
    // From the beginning of a word: "upgrade the" and "invalidate the" ask for no verdict.
    const auto isSaid = [&text](QStringView phrase) {
        for (qsizetype at = text.indexOf(phrase); at >= 0; at = text.indexOf(phrase, at + 1)) {
            if (at == 0 || !text[at - 1].isLetter())
                return true;
        }
        return false;
    };
    return !looksLikeVerificationHarnessWork(text)
        && (std::ranges::any_of(VerifierPhrases::asks, isSaid) || text.startsWith("verify"_L1));
}

bool WorkVerifier::isHudEvidenceReadPrompt(const QString &userText)
{
    return Text::containsAny(userText, VerifierPhrases::hudMarkers);
}

WorkVerifier::Depth WorkVerifier::blastRadius(const Work &work)
{
    const QString skill = work.skillId.value_or(QString()).toLower();
    if (isReadOnlyStatusWork(work) || isOperationalHandoff(work.reply))
        return Depth::Light;
    if (isCodingActionAsk(work.userText) || (skill.contains("repo"_L1) && !work.tools.isEmpty())
        || usedAny(work, {u"write_file", u"write", u"edit", u"continue_session", u"run_agent_task"}))
        return Depth::Hard;
    if (usedAny(work, {u"bash", u"shell"}))
        return Text::isLongerThan(work.reply, 799) ? Depth::Standard : Depth::Light;
    if (Text::containsAny(skill, {u"note", u"memory"}) || usedAny(work, {u"notes_create", u"notes_search"})
        || isPureExplainReadAsk(work))
        return Depth::Light;
    return Text::isLongerThan(work.reply, 399) || !work.tools.isEmpty() ? Depth::Standard : Depth::Light;
}

bool WorkVerifier::shouldAutoVerify(const Work &work)
{
    using namespace BrillhavenSettings;
    if (!verificationEnabled())
        return false;
    if (userAskedToVerify(work.userText))
        return true;
    if (!verificationAutoTrigger() || isHudEvidenceReadPrompt(work.userText)
        || SessionVoiceControl::looksLikeSessionOverviewQuery(Utterance(work.userText)) || isReadOnlyStatusWork(work)
        || isOperationalHandoff(work.reply) || isPureExplainReadAsk(work))
        return false;
    return blastRadius(work) != Depth::Light || verificationIncludeLight();
}

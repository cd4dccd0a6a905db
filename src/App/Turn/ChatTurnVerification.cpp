/*
 * Has answers judged by a verifier, in two ways. `applyWorkVerificationIfNeeded` runs after the
 * turn and judges the answer it has just given, if `answerOf` marked it. `runVerifyLastAnswerTurn`
 * is itself the answer of a turn in which the user asks for a check of the one before. Both pass
 * their verdict through `record`, and both leave a note of it for the brain when the user had
 * asked.
 */
#include "App/Turn/ChatTurn.h"

#include "Agent/Inspector/BrainInspectorLog.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Talk/TalkState.h"
#include "App/Turn/TurnMemory.h"
#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Platform/Text.h"
#include "Safety/SecretText.h"
#include "Settings/HotkeySettings.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;
using namespace WorkVerifier;

static QString verificationAgentLabel()
{
    using enum BrillhavenSettings::VerificationAgent;
    switch (BrillhavenSettings::verificationAgent()) {
    case Grok: return u"Grok verifier"_s;
    case Brain: return u"Talk brain"_s;
    case Auto: break;
    }
    // Outside the switch, so that a value without a case of its own also gets a label.
    return u"Auto (Grok → brain)"_s;
}

// The display stays empty and the reason goes into `below`, so a skipped check is not taken for an
// answer.
static TurnAnswer skipped(const QString &spoken, const QString &reason)
{
    return {.display = {}, .spoken = spoken, .below = u"## Verification · SKIP\n• "_s + reason};
}

/// For the brain, which would take a verdict in its own words for its own.
static QString noteOf(const Verdict &verdict)
{
    // Both values go into one `arg` call, so a "%1" or "%2" within the summary is left as it
    // stands.
    QStringList lines{u"a verifier judged the last answer: %1, %2"_s.arg(Cases::label(verdict.grade), verdict.summary)};
    lines << verdict.findings;
    return lines.join("; "_L1);
}

// Returns the result unchanged if nothing is to be judged. The answer is already in the chat by
// now, so a verdict can only be added beneath it.
QCoro::Task<ChatTurnResult> ChatTurn::applyWorkVerificationIfNeeded(ChatTurnResult result)
{
    if (!m_work || m_request.turn.browserUnderlayTurn)
        co_return result;

    if (m_wasAskedToVerify)
        m_app.activity()->tellNews(u"Verifying…"_s);
    note(u"Verify"_s, verificationAgentLabel());
    const Verdict verdict = co_await verify(*m_work, m_stop, m_request.turn.brain);
    // The answer was finished before the check began, so a stop here gives its result back,
    // without a verdict.
    if (isStopped())
        co_return result;
    if (m_wasAskedToVerify)
        m_app.activity()->tellNews(u"Done"_s);

    record(*m_work, verdict, m_wasAskedToVerify ? Surfaced::Yes : Surfaced::No);
    // Set before the check for a skip, so the result also tells that a check was tried and gave no
    // grade.
    result.verification = verdict.jsonObject();
    if (verdict.grade == Grade::Skip) {
        // The summary may quote the answer, so secrets are blacked out before it reaches the log.
        log(u"[Verify] skip · "_s + SecretText::redacted(verdict.summary).simplified());
        co_return result;
    }
    log(u"[Verify] %1 · agent=%2 · %3"_s.arg(Cases::rawValue(verdict.grade), verdict.agent,
                                             SecretText::redactedBeginning(verdict.summary, 120).simplified()));
    // A verdict that nobody asked for stays in the memory, the trace and the result's data; the
    // chat and the voice do not mention it.
    if (!m_wasAskedToVerify)
        co_return result;
    const QString block = chatBlock(verdict);
    m_app.chat()->appendReply({.display = {}, .below = block}, m_request.turn.origin, noteOf(verdict));
    // The chat has the block as a reply of its own, but the result is one text, so the block is
    // joined on after an empty line.
    result.display += "\n\n"_L1 + block;
    if (m_request.turn.fromVoice || m_request.isFromHud)
        m_app.talk()->speakShownReply(u"Verification: %1"_s.arg(Cases::label(verdict.grade).toLower()));
    co_return result;
}

QCoro::Task<ChatTurn::Answer> ChatTurn::runVerifyLastAnswerTurn()
{
    // Used on both ways out that are not a stop. Unless the microphone is listening, the empty
    // text clears the status line.
    const auto showReady = [this] {
        m_app.activity()->tellNews(
            m_app.talk()->isListening() ? BrillhavenSettings::withHotkeys(u"Ready — hold {talk} to talk") : QString());
    };
    showStatus(u"Verifying last answer…"_s);
    note(u"Verify last"_s, Text::first(userWords(), 80));
    const Work work{userWords(), lastAnswer(), m_memory.lastCompletedTools, m_memory.lastCompletedSkillId};
    // Without an earlier answer the verifier is not called, and nothing is recorded.
    if (work.reply.isEmpty()) {
        showReady();
        co_return skipped(u"Nothing to verify yet — ask me something first, then say verify your answer."_s,
                          u"No prior assistant answer in this chat to judge."_s);
    }

    const Verdict verdict = co_await verify(work, m_stop, m_request.turn.brain);
    if (isStopped())
        co_return {};
    // Also puts the verdict into the memory, from where `finish` takes it into this turn's result.
    record(work, verdict, Surfaced::Yes);
    m_app.chat()->noteOnAnswer(noteOf(verdict));
    const QString grade = Cases::rawValue(verdict.grade);
    const bool isJudged = verdict.grade != Grade::Skip;
    if (isJudged)
        log(u"[Verify] last-answer %1 · %2 · depth=%3"_s.arg(grade, verdict.agent, Cases::rawValue(verdict.depth)));
    showReady();
    // Counted from the making of the turn, so the time spent on routing is in it, not just the
    // check.
    log(u"[Orchestrator] verify-last-answer %1ms · grade=%2"_s.arg(elapsedMs()).arg(grade));
    // Comes after recording, so even a check without a grade leaves its trace and its note.
    if (!isJudged)
        co_return skipped(u"Verification unavailable right now."_s, verdict.summary);
    co_return merge({work.reply}, verdict);
}

// Prefers the full output that the chat has kept, and falls back on the lines of the chat if that
// is blank.
QString ChatTurn::lastAnswer() const
{
    const ChatState &chat = *m_app.chat();
    QString text = chat.lastFullAssistantOutput().trimmed();
    if (text.isEmpty()) {
        const QList<OrchestratorChatMessage> &lines = chat.orchestratorChat();
        // Searches from the end, so the latest assistant line is found. The line being streamed is
        // passed over: it belongs to the running turn and would have the check judge itself.
        const auto line = std::find_if(lines.crbegin(), lines.crend(), [&chat](const OrchestratorChatMessage &line) {
            return line.role == OrchestratorChatMessage::Role::Assistant && line.id != chat.streamingAssistantId();
        });
        text = line == lines.crend() ? QString() : line->text.trimmed();
    }
    return text;
}

// The one place where a verdict is kept, for both ways of checking. A skip is stored and traced as
// well, but gets no entry in the activity list.
void ChatTurn::record(const Work &work, const Verdict &verdict, Surfaced surfaced)
{
    m_memory.lastWorkVerification = verdict;
    emitTrace(work, verdict, surfaced);
    BrainInspectorLog::shared().noteVerify(verdict.inspectorLine());
    if (verdict.grade != Grade::Skip)
        note("Verify "_L1 + Cases::rawValue(verdict.grade), Text::first(verdict.summary, 140));
}

/*
 * Holds the two ways of a turn that act: the tool loop and a skill. runTools() first collects
 * seeds, a planning brief or a content brief as the intent asks, then narrows the tools by intent
 * and origin and hands everything to the loop. runHandsSkillTurn() executes the skill that run()
 * has matched and turns its receipt into chat state, activity and answer. Both check for a stop
 * after waiting, before they touch the app, and end with one trace. They rely on the intent,
 * history and skill that run() has stored in the members.
 */
#include "App/Turn/OrchestratorTurn.h"

#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "Agent/Intent/OrchestratorToolSurface.h"
#include "Agent/Loop/RivuderoToolLoop.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Delegation/DelegationState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionsState.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/ToolLoopBindings.h"
#include "App/Turn/TurnBriefs.h"
#include "App/Turn/TurnMemory.h"
#include "App/Turn/TurnTextPolicy.h"
#include "Channels/RemoteChannelPolicy.h"
#include "Hands/HandsRuntime.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"
#include "Sessions/Questions/SessionVoiceControlQuestions.h"
#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/SpeechSanitizer.h"

using namespace Qt::StringLiterals;
using ToolApprovalPolicy::Read;

/// The project of the agent beneath the companion comes first.
static QList<SkillContext::Project> latestProjects(QList<AgentSession> sessions, const QString &beneath)
{
    stableSort(sessions, [&beneath](const AgentSession &session) {
        // The smaller pair comes first: false sorts before true, and the negated time puts the
        // newest on top. With A beneath the companion from 9:00, B from 11:00 and C from 10:00 the
        // order is A, B, C. If `beneath` is empty, time alone decides.
        return std::pair(session.id != beneath, -session.lastActivity.toMSecsSinceEpoch());
    });
    QList<SkillContext::Project> projects;
    for (const AgentSession &session : std::as_const(sessions)) {
        // A cloud agent has a web address in the place of its folder.
        if (!session.cwd.isEmpty() && session.cwd != u'/' && session.source != "cursor-cloud"_L1)
            projects << SkillContext::Project{session.projectName, session.cwd};
    }
    return projects;
}

// Built anew for the matching and for the execution, so a skill runs with the sessions and the
// inline prompt as they are by then. The window beneath counts only if the request carries
// intentSourceText.
SkillContext OrchestratorTurn::skillContext() const
{
    const auto window = m_request.intentSourceText ? m_app.companion()->hud()->underlayContext() : std::nullopt;
    const QString beneath = window ? window->linkedSessionId.value_or(QString()) : QString();
    return {m_said,
            latestProjects(m_app.sessions()->visibleAgentSessions(), beneath),
            m_stop,
            m_projectsOnDesktop,
            ChatCompletionsClient::isConfigured(m_request.brain),
            m_app.chat()->chatInlinePrompt().has_value()};
}

/// The whole week before this one. "The last week" goes until today.
static bool isAboutLastWeek(const Utterance &said)
{
    static const Phrase week[] = {u"last week"}, untilToday[] = {u"the last week"};
    return said.mentions(week) && !said.mentions(untilToday);
}

QCoro::Task<QString> OrchestratorTurn::contentBrief() const
{
    if (!m_intent.has(IntentKind::DayRecap)) {
        const QString brief = hotRender().section(u"\n## RULES"_s, 0, 0); // they forbid to tell what only tools find
        return TurnBriefs::buildGroundedContentBrief(&m_app, ownWords(), brief);
    }
    const bool isWeek = SessionVoiceControl::looksLikeWeekRecapQuery(m_said);
    const int weekday = Platform::current().clock->now().toLocalTime().date().dayOfWeek();
    // The first number is how many days back the recap starts, the second how many days it covers.
    // On a Wednesday, day 3, last week starts 3 + 6 = 9 days back, on its Monday, and runs for 7
    // days to Sunday. The week until today starts 6 days back, and a single day is 0 and 1.
    return TurnBriefs::dayRecapBriefNow(&m_app, isAboutLastWeek(m_said) ? weekday + 6 : isWeek ? 6 : 0, isWeek ? 7 : 1);
}

/// Weaker brains answer an order for an agent with words alone: "Sent that to Codex", as the chat before it says.
static void tellNobodyGotIt(TurnAnswer &reply)
{
    const QString note = u"No agent has got anything yet."_s;
    // The speech is made before the note is added below, so what sanitizeForSpeech() reads doesn't
    // hold the note yet. trimmed() removes the blank lines in front if there was nothing below.
    reply.spoken = note + u' ' + SpeechSanitizer::sanitizeForSpeech(reply);
    reply.below = QString(reply.below + "\n\n"_L1 + note).trimmed();
}

OrchestratorTurn::Reply OrchestratorTurn::runTools()
{
    using TurnBriefs::Planning;
    const QString &text = m_request.userText;
    m_app.sessions()->refreshSessions();

    TurnBriefs::Seeds seeds;
    if (m_intent.has(IntentKind::Planning) && !m_intent.has(IntentKind::NewProject)) {
        showStatus(m_isSuperFast ? u"Working…"_s : u"Planning (Super Smart)…"_s);
        hotBriefCache().markDirty();
        seeds.planning = co_await TurnBriefs::buildPlanningSeedBrief(&m_app, ownWords(), m_prior,
                                                                     m_isSuperFast ? Planning::Fast : Planning::Smart);
        if (isStopped())
            co_return {};
        note(u"Planning → tools"_s, m_intent.kindLabels().join(u'+'));
    }
    if (OrchestratorIntentPolicy::shouldAttachContentSeed(m_intent, OrchestratorRoute::Tools)) {
        seeds.content = co_await contentBrief();
        if (isStopped())
            co_return {};
    }

    const QStringList justUsed = m_app.chat()->turns().memory().lastCompletedTools;
    // The origin is applied last, so the tools let in by the intent or by the last turn's use have
    // to pass it too.
    const QSet<QString> surface = RemoteChannelPolicy::toolsForTurn(
        OrchestratorToolSurface::allowedToolNames(m_intent, justUsed), m_request.origin);
    const RivuderoToolLoop::Request request{
        .userText = TurnBriefs::toolLoopRequest(seeds, text, m_request.origin),
        .images = m_images,
        .host = toolLoopHost(m_app, m_app.delegation()->inferCwd({}).value_or(QString()), m_question),
        .priorMessages = m_prior,
        .policyAddendum = m_intent.policyAddendum(),
        .allowedToolNames = surface,
        .origin = m_request.origin,
        .approvalUserText = ownWords(),
        .said = m_said,
        .read = m_request.userText == ownWords() ? Read::Nothing : Read::OthersText};
    TurnAnswer reply = co_await RivuderoToolLoop::run(request, beginAsking());
    if (isStopped())
        co_return {};
    // The note is added only if the user told an agent something and none of the question's tools
    // could have reached one. mayHaveReachedAgent() looks through the whole list, not just the
    // latest tools.
    if (!reply.isFailure && !m_question->mayHaveReachedAgent() && m_intent.has(ActionHint::HandOff)
        && OrchestratorIntentPolicy::tellsAgent(m_said))
        tellNobodyGotIt(reply);

    if (seeds.planning)
        hotBriefCache().refresh(u"post-planning-smart", Force::Yes);
    log(u"[Orchestrator] tool path · prior=%1 · surface=%2 tools"_s.arg(m_prior.size()).arg(surface.size()));
    OrchestratorTrace record = trace(OrchestratorRoute::Tools);
    // Marks a turn that looked like travel or live research and yet was answered without a tool. A
    // question about a trip answered from the brain's head gives true; one tool call makes it
    // false.
    record.missedHands = record.toolsUsed.isEmpty()
        && (m_intent.has(IntentKind::Travel) || m_intent.has(IntentKind::LiveResearch)
            || m_intent.has(ActionHint::Travel));
    OrchestratorTrace::emit(record);
    showDone(reply);
    co_return reply;
}

OrchestratorTurn::Reply OrchestratorTurn::runHandsSkillTurn()
{
    m_app.island()->setIslandPane(IslandPane::Chat);
    showStatus(TurnTextPolicy::skillStatus(m_skill ? m_skill->id() : u"skill"_s));

    const SkillReceipt receipt = co_await HandsRuntime::shared().execute(skillContext(), m_skill);
    if (isStopped())
        co_return {};

    ChatState &chat = *m_app.chat();
    chat.turns().memory().lastHandsSkillId = receipt.skillId;
    // The question has to know the receipt's tools before trace() is called below, because the
    // trace takes them from there.
    for (const QString &tool : receipt.tools)
        m_question->noteTool(tool);
    const bool showsTrip = chat.chatInlinePrompt().has_value();
    // A prompt in the receipt replaces the one shown. Without one, the shown prompt is cleared
    // only if travel_compare has run; after other skills it stays.
    if (receipt.inlinePrompt || (showsTrip && receipt.tools.contains("travel_compare"_L1)))
        chat.setChatInlinePrompt(receipt.inlinePrompt);
    const QString usedHands = receipt.hands.join(u'+');
    // The title is made from the id: "skill.some.name" loses its prefix, its dot becomes a space,
    // and the first letter is raised, giving "Some name".
    note(Text::capitalized(QString(receipt.skillId).remove("skill."_L1).replace(u'.', u' ')), usedHands);
    const TurnAnswer answer{receipt.chat, receipt.speak};
    showDone(answer);

    OrchestratorTrace record = trace(OrchestratorRoute::Skill);
    record.skillId = receipt.skillId;
    record.skillHands = usedHands;
    OrchestratorTrace::emit(record);
    log(u"[Orchestrator] skill %1 hands=%2 status=%3"_s.arg(receipt.skillId, usedHands,
                                                            Cases::rawValue(receipt.status)));
    co_return answer;
}

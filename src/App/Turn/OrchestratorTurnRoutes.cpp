#include "App/Turn/OrchestratorTurn.h"

#include "Agent/Replies/GroundedReplies.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionsState.h"
#include "App/Turn/TurnBriefs.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Sessions/Briefs/SessionBriefs.h"
#include "Sessions/Questions/SessionVoiceControlQuestions.h"
#include "Sessions/SessionOpenSurfacePolicy.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QCoro::Task<TurnAnswer> refuseSkills(ChatTurnOrigin origin)
{
    co_return {u"This %1 chat is read-only. Skills and travel search stay on this computer."_s.arg(
                   origin == ChatTurnOrigin::Remote ? "remote"_L1 : "unknown"_L1),
               u"Remote chats can't run skills."_s};
}

OrchestratorTurn::Reply OrchestratorTurn::follow(OrchestratorRoute route)
{
    using enum OrchestratorRoute;
    switch (route) {
    case NewProject: return brainstorm();
    case PlanningFast: return planFast();
    case Tools: return runTools();
    case TurboContent: return answerFromHotBrief();
    case SessionOverview: return describeSessions();
    case TravelAssist:
    case Skill: break;
    }
    return ChatTurnOrigins::isRemoteRestricted(m_request.origin) ? refuseSkills(m_request.origin) : runHandsSkillTurn();
}

OrchestratorTurn::Reply OrchestratorTurn::brainstorm()
{
    showStatus(u"Brainstorming…"_s);
    const QString context = u"## Island hot brief (existing work — do not rehash as the answer)\n"_s
        + hotBriefCache().refreshIfStale(30s, u"new-project-turn").renderForLLM(2800, Platform::current().clock->now());
    const TurnAnswer reply =
        co_await RivuderoToolLoop::brainstormNewProject(m_request.userText, context, m_prior, beginAsking());
    if (isStopped())
        co_return {};
    note(u"New project"_s);
    finish(reply, OrchestratorRoute::NewProject);
    co_return reply;
}

OrchestratorTurn::Reply OrchestratorTurn::planFast()
{
    showStatus(u"Planning from sessions…"_s);
    hotBriefCache().markDirty();
    const QString seed =
        co_await TurnBriefs::buildPlanningSeedBrief(&m_app, m_request.userText, m_prior, TurnBriefs::Planning::Fast);
    if (isStopped())
        co_return {};
    const TurnAnswer reply =
        co_await RivuderoToolLoop::planFromGroundTruth(m_request.userText, seed, m_prior, beginAsking());
    if (isStopped())
        co_return {};
    note(u"Planning (Super Fast)"_s);
    hotBriefCache().refresh(u"post-planning", Force::Yes);
    finish(reply, OrchestratorRoute::PlanningFast);
    log(u"[Orchestrator] planning-fast · brief=%1"_s.arg(Text::count(seed)));
    co_return reply;
}

OrchestratorTurn::Reply OrchestratorTurn::answerFromHotBrief()
{
    showStatus(u"…"_s);
    m_app.island()->setIslandPane(IslandPane::Chat);
    const TurnAnswer reply =
        co_await RivuderoToolLoop::fastReply(m_request.userText, hotRender(), m_prior, beginAsking());
    if (isStopped())
        co_return {};
    note(VessaPersonality::currentName() + " (Super Fast)"_L1, u"hot brief"_s);
    finish(reply, OrchestratorRoute::TurboContent);
    log(u"[Orchestrator] turbo · age=%1s"_s.arg(m_hotBrief.generatedAt.secsTo(Platform::current().clock->now())));
    co_return reply;
}

OrchestratorTurn::Reply OrchestratorTurn::describeSessions()
{
    showStatus(u"Checking sessions…"_s);
    co_await m_app.sessions()->refreshSessionsAndWait(Force::No);
    if (isStopped())
        co_return {};
    const auto [scan, reply] = co_await Background::ResultOf([sessions = m_app.sessions()->visibleAgentSessions()] {
        const Platform &platform = Platform::current();
        const auto evidence =
            TerminalWindowLiveness::Evidence::gather(sessions, *platform.processes, platform.folders.home);
        const auto open = SessionOpenSurfacePolicy::openSurfaces(sessions, evidence, *platform.processes);
        return std::pair(evidence.scan, SessionVoiceControl::spokenOverview(open, 6));
    });
    if (isStopped())
        co_return {};
    m_app.sessions()->setCachedTerminalWindowScan(scan);
    note(u"Sessions"_s, u"open terminals/apps"_s);
    finish(reply, OrchestratorRoute::SessionOverview);
    log(u"[Orchestrator] session overview · open surfaces");
    co_return reply;
}

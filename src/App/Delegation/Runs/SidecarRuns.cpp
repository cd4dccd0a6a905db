/*
 * Starts sidecar runs one at a time and lets the caller wait for the result. dispatchAndWait()
 * asks refuse() first, gathers folder, brain and branch, starts the run and hands it to a new
 * SidecarRun, whose future it awaits. Two members together tell whether a run is in the way:
 * m_isStarting until the sidecar has replied, and m_run from then on. Refusals and failures come
 * back as an ordinary SidecarResult, whose narration tells a brain what to say.
 */
#include "App/Delegation/Runs/SidecarRuns.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Delegation/Runs/SidecarRun.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Sessions/Orders/AgentPromptComposer.h"
#include "Sessions/SessionOrder.h"
#include "Voice/Brains/ChatCompletionsClient.h"

#include <QCoroFuture>

using namespace Qt::StringLiterals;

static QString failureText(const QString &reason)
{
    return "DELEGATION_FAILED\nSPEAK_NOW (mandatory): Tell the user the agent run failed.\n"_L1 + reason;
}

/// The session whose work the task goes on with.
static std::optional<AgentSession> cardOfTask(const QString &task, const std::optional<QString> &folder,
                                              QList<AgentSession> cards)
{
    // Filtered before any choice is made, so that the fallback to the newest card cannot pick one
    // of these either.
    cards.removeIf([](const AgentSession &card) {
        return card.isSubagent() || card.isPersonaCard() || card.source == "cursor-cloud"_L1;
    });
    if (cards.isEmpty())
        return std::nullopt;
    // The run works in that folder: an order that names another one would send it astray.
    const auto inFolder = std::ranges::find(std::as_const(cards), folder, &AgentSession::cwd);
    if (inFolder != cards.cend())
        return *inFolder;
    // Reached when no card has exactly that folder. A project name in the task then decides, in
    // any letter case: "fix the ATLAS tests" finds the project "Atlas". Failing that, the newest
    // card is taken.
    for (const AgentSession &card : std::as_const(cards)) {
        if (folder && !card.projectName.isEmpty() && task.contains(card.projectName, Qt::CaseInsensitive))
            return card;
    }
    return SessionOrder::newest(cards);
}

SidecarRuns::SidecarRuns(AppState &app) : m_app(app) {}

// Defined here because the header only declares SidecarRun, and unique_ptr needs the complete type
// to delete it.
SidecarRuns::~SidecarRuns() = default;

QString SidecarRuns::polishSidecarTask(const QString &words) const
{
    const QString task = words.trimmed();
    if (task.isEmpty())
        return task;
    const auto card = cardOfTask(task, m_app.delegation()->inferCwd(task), m_app.sessions()->visibleAgentSessions());
    return AgentPromptComposer::forSidecarAgent(task, card);
}

std::optional<QString> SidecarRuns::refuse() const
{
    if (!m_app.delegation()->agentHealthy()) {
        m_app.activity()->pushActivity(ActivityKind::Error, u"Sidecar offline"_s);
        return u"DELEGATION_FAILED\nSPEAK_NOW (mandatory): Tell the user the agent sidecar is offline.\n"
               "Agent sidecar offline on :9876"_s;
    }
    // A run that is still starting has no id yet, so a word stands in for it; "starting" has
    // exactly the 8 characters that are kept below.
    if (const auto active = m_isStarting ? u"starting"_s : activeOrchestratorRunId()) {
        const QString shortId = Text::first(*active, 8);
        m_app.activity()->pushActivity(ActivityKind::Error, u"Agent already running"_s, shortId);
        return u"DELEGATION_BUSY\nSPEAK_NOW (mandatory): Tell the user one agent run is already in progress; they can "
               "wait or stop it first.\nAn orchestrator run is already active (%1). Only one sidecar agent at a time."_s
                   .arg(shortId);
    }
    if (OrchestratorBrainScope::effective().provider == LLMProvider::Claude) {
        return u"Claude supports host Talk and session answers. This optional agent runner has no Claude Messages "
               "adapter; choose a live coding session for deep work."_s;
    }
    return std::nullopt;
}

QCoro::Task<SidecarResult> SidecarRuns::dispatchAndWait(QString task, std::optional<QString> cwd)
{
    if (const auto refusal = refuse())
        co_return SidecarResult{false, *refusal};

    if (cwd && cwd->contains("://"_L1))
        co_return SidecarResult{false,
                                failureText(u"That agent works in the cloud, and has no folder on this computer."_s)};

    // Token and answer are made before the first wait, so that after a stop the coroutine can
    // return without touching a member.
    const std::stop_token stop = m_life.token();
    const SidecarResult quitting{false, failureText(u"Brillhaven is quitting."_s)};
    // A folder given by the caller wins over the inferred one; an empty string stands for no
    // folder.
    const QString folder = (cwd ? cwd : m_app.delegation()->inferCwd(task)).value_or(QString());
    const QString home = Platform::current().folders.home;
    // Nothing is awaited between refuse() and this line, so a second request on the same thread
    // cannot slip in between. During the waits below it is refused as busy.
    m_isStarting = true;
    const QJsonObject brain = co_await ChatCompletionsClient::sidecarBrainPayload(stop);
    const auto head = co_await Background::ResultOf(
        [folder, home] { return folder.isEmpty() ? std::nullopt : GitBranchReader::read(folder, home); });
    if (stop.stop_requested())
        co_return quitting;
    const AgentBridge::Run request{.task = task, .cwd = folder, .brain = brain, .tools = true};
    const auto started = co_await m_app.delegation()->agent->start(request, stop);
    if (stop.stop_requested())
        co_return quitting;
    // Cleared for a failed start too, or every later request would be refused as busy.
    m_isStarting = false;
    if (!started) {
        m_app.activity()->pushActivity(ActivityKind::Error, u"Dispatch failed"_s, started.error().errorDescription);
        co_return SidecarResult{false, failureText(started.error().errorDescription)};
    }

    if (started->internHint)
        m_app.talk()->setActiveIntern(*started->internHint);
    // This destroys the previous run and ends the reading of its stream. refuse() has made sure
    // that it was finished, so nobody who waits for it is cut off.
    m_run = std::make_unique<SidecarRun>(m_app, started->runId);
    m_run->begin(task, folder, head);
    QFuture<SidecarResult> result = m_run->result();
    // Not awaited, because the stream may go on after the result is ready; the caller waits for
    // the result alone.
    m_run->follow();
    co_return co_await result;
}

std::optional<QString> SidecarRuns::activeOrchestratorRunId() const
{
    // A finished run does not count, even while its stream is still being read.
    return m_run && m_run->isActive() ? std::optional(m_run->id()) : std::nullopt;
}

void SidecarRuns::stopFollowingRun()
{
    if (m_run)
        m_run->stopFollowing();
}

void SidecarRuns::presentOrchestratorRun(const QString &runId) const
{
    if (!OrchestratorRunCards(m_app, runId).present())
        m_app.activity()->setStatusMessage(u"Run not found"_s);
}

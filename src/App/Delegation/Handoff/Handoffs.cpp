#include "App/Delegation/Handoff/Handoffs.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Delegation/Handoff/Handoff.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Sessions/Orders/OrderReceipt.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/Watching/SessionWatchService.h"
#include "Sessions/WorkOrder.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Track = SessionTrackRegistry::Track;
using TrackStatus = SessionTrackRegistry::TrackStatus;

constexpr std::array progressWaits{4s, 8s, 13s};
constexpr auto pauseBetweenLooks = 5s;

QCoro::Task<Result<PreparedOrder, OrderResult>> Handoffs::prepare(QString query, QString message, QString mode,
                                                                  std::optional<QString> question)
{
    Handoff handoff(m_app, *this, m_life.token(), m_life.token(), std::move(question));
    const auto order = co_await handoff.prepare(query, message, mode);
    const auto obstacle = order ? co_await handoff.obstacleTo() : std::nullopt;
    if (obstacle)
        co_return *obstacle;
    co_return order;
}

QCoro::Task<OrderResult> Handoffs::send(PreparedOrder order, std::stop_token stop)
{
    const std::stop_token life = m_life.token();
    std::stop_source either;
    const auto end = [&either] { either.request_stop(); };
    const std::stop_callback onStop(stop, end), onQuit(life, end);
    Handoff handoff(m_app, *this, either.get_token(), life);
    co_return co_await handoff.send(order);
}

QCoro::Task<OrderResult> Handoffs::paste(QString text, std::optional<AgentSession> agent)
{
    Handoff handoff(m_app, *this, m_life.token(), m_life.token());
    co_return co_await handoff.paste(text, agent);
}

static QString cardIdOf(const Track &track)
{
    return "vessa:hand:"_L1 + track.shortCode;
}

void Handoffs::removeHandoffCards(const Track &track)
{
    m_app.delegation()->orchestratorCards.removeIf(
        [id = cardIdOf(track)](const AgentSession &card) { return card.id.startsWith(id); });
    m_app.sessions()->refreshSessions();
}

void Handoffs::upsertHandoffCards(const Track &track, const std::optional<AgentSession> &target, Phase phase,
                                  const QString &detail)
{
    const QList<AgentSession> cards = m_app.sessions()->agentSessions();
    // The agent's own card tells it all.
    if (target && std::ranges::find(cards, target->id, &AgentSession::id) != cards.end())
        return removeHandoffCards(track);
    const AgentSession agent = target.value_or(AgentSession{.cwd = track.cwd});
    const SessionChatMessage order{.isUser = true, .text = Text::first(WorkOrder::goalOf(track.task), 200)};
    const SessionChatMessage news{.text = Text::first(detail, 160)};
    const AgentSession handoff{.id = cardIdOf(track),
                               .source = u"vessa"_s,
                               .cwd = agent.cwd,
                               .projectName = VessaPersonality::currentName() + u" · Handoff"_s,
                               .gitBranch = agent.gitBranch,
                               .gitIsWorktree = agent.gitIsWorktree,
                               .model = m_app.talk()->activeIntern(),
                               .status =
                                   phase == Phase::Running ? SessionAgentStatus::Running : SessionAgentStatus::Idle,
                               .recentMessages = {order, news},
                               .lastActivity = Platform::current().clock->now(),
                               .cliPid = agent.cliPid,
                               .subtitle = (target ? agent.sourceLabel() : track.source) + u" · "_s + track.label};
    m_app.delegation()->upsertOrchestratorCard(handoff);
    m_app.delegation()->upsertOrchestratorCard(
        {.id = handoff.id + ":sub:paste"_L1,
         .source = u"vessa-sub"_s,
         .cwd = agent.cwd,
         .projectName = u"Sub · "_s + (target ? agent.sourceLabel() : u"session"_s),
         .status = handoff.status,
         .recentMessages = {news},
         .lastActivity = handoff.lastActivity,
         .transcriptPath = agent.transcriptPath,
         .cliPid = agent.cliPid,
         .parentSessionId = handoff.id,
         .subtitle = Cases::rawValue(phase)});
    m_app.sessions()->refreshSessions();
}

void Handoffs::showAsSent(const Track &track, const std::optional<AgentSession> &target, const QString &result,
                          const IsTarget &isTarget)
{
    SessionTrackRegistry::shared().mark(track.id, TrackStatus::Running, u"pasted into live UI"_s);
    upsertHandoffCards(track, target, Phase::Running, result);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, "Typed "_L1 + track.code(), result);
    m_app.activity()->tellNews(SessionTrackRegistry::speakLine(track, u"Sent"_s));
    scheduleHandoffProgressWatch(track.id, isTarget);
}

void Handoffs::awaitLateReceipt(const Track &track, const AgentSession &agent, const QString &mark, int looks)
{
    // An editor's files are not looked through.
    if (!LiveAgentKinds::runsInTerminal(LiveAgentKinds::fromSource(agent.source)))
        return;
    Platform::current().clock->after(pauseBetweenLooks, this, [=, this] {
        QCoro::connect(OrderReceipt::hasCome(agent, mark), this, [=, this](bool hasCome) {
            if (hasCome)
                showLateReceipt(track, agent);
            else if (looks > 1)
                awaitLateReceipt(track, agent, mark, looks - 1);
        });
    });
}

void Handoffs::showLateReceipt(const Track &track, const AgentSession &agent)
{
    const std::optional<Track> now = SessionTrackRegistry::shared().track(track.id);
    if (!now || now->task != track.task) // a later order has taken over the track
        return;
    showAsSent(track, agent, SessionIslandPrefs::shared().agentTitle(agent) + " has the order."_L1,
               [agent](const AgentSession &card) {
                   return card.source == agent.source && card.cwd == agent.cwd && card.cliPid
                       && (!agent.cliPid || agent.cliPid == card.cliPid);
               });
}

void Handoffs::scheduleHandoffProgressWatch(const QString &trackId, const IsTarget &isTarget, size_t check)
{
    const bool isEarly = check < progressWaits.size();
    Platform::current().clock->after(isEarly ? progressWaits[check] : progressWaits.back(), this, [=, this] {
        // The later checks are content with the list that the heartbeat refreshes.
        if (!isEarly)
            return checkProgress(trackId, isTarget, check);
        QCoro::connect(m_app.sessions()->refreshSessionsAndWait(Force::No), this,
                       [=, this](bool) { checkProgress(trackId, isTarget, check); });
    });
}

void Handoffs::checkProgress(const QString &trackId, const IsTarget &isTarget, size_t check)
{
    SessionTrackRegistry &tracks = SessionTrackRegistry::shared();
    // A later order has taken over the track and failed: it must not end up as done.
    if (const std::optional<Track> track = tracks.track(trackId); track && track->status() == TrackStatus::Error)
        return;

    const QList<AgentSession> cards = m_app.sessions()->agentSessions();
    const auto found =
        std::ranges::find_if(cards, [&](const AgentSession &card) { return !card.isPersonaCard() && isTarget(card); });
    const auto target = found == cards.end() ? std::nullopt : std::optional(*found);
    const auto [status, detail] = target
        ? SessionWatchService::handoffTrackStatus(*target, Platform::current().clock->now())
        : SessionWatchService::HandoffStatus{TrackStatus::Idle, u"session not found"_s};

    const bool isAtWork = status == TrackStatus::Running || status == TrackStatus::Waiting;
    const bool isLastOfThree = check + 1 >= progressWaits.size();
    if (isAtWork || !isLastOfThree)
        scheduleHandoffProgressWatch(trackId, isTarget, check + 1);
    // After the third check only the end of the work is news; unless it is told, the cards would say "running" for
    // ever.
    if ((!target && !isLastOfThree) || (isAtWork && check >= progressWaits.size()))
        return;

    tracks.mark(trackId, status, detail);
    const std::optional<Track> track = tracks.track(trackId);
    if (!track)
        return;
    if (!target) // the agent has been closed
        return removeHandoffCards(*track);
    upsertHandoffCards(*track, target, isAtWork ? Phase::Running : Phase::Done, detail);
    if (status == TrackStatus::Waiting)
        m_app.activity()->tellNews(SessionTrackRegistry::speakLine(*track, u"Waiting on"_s));
}

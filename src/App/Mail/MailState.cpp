/*
 * Brings the results of e-mail rules to the island, and pastes a mail into an agent only after the
 * user has agreed. A handoff is put in `m_handoffs`, gets an agent from `agentFor` and is shown by
 * `ask`; `answered` takes it out again and either has it pasted or reports that it was not. If the
 * paste fails and can't have arrived in part, the handoff returns to the list as put off.
 * `findAgents` then asks again once an agent may take it, called on a change of the sessions or by
 * `awaitPrompt`. Notifications gather in `m_untold` until `showBanner` posts them.
 */
#include "App/Mail/MailState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Delegation/DelegationState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/OutsideText.h"
#include "Sessions/Continue/ContinueStackStore.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/Questions/SessionVoiceControlMatching.h"
#include "Sessions/Stores/SessionIslandPrefs.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto pauseBetweenLooks = 3s;

MailState::MailState(AppState &app) : m_app(app)
{
    connect(app.sessions(), &SessionsState::visibleAgentSessionsChanged, this, &MailState::findAgents);
    EmailAutomationService::shared().host = this;
}

MailState::~MailState()
{
    // The service was given a pointer to this object, which would dangle from here on.
    EmailAutomationService::shared().host = nullptr;
}

void MailState::present(const EmailAutomationRun &given, const EmailAutomationRule &rule)
{
    // A copy, since the texts of the run go through `OutsideText` before anything below shows or
    // speaks them.
    EmailAutomationRun run = given;
    for (QString *text : {&run.subject, &run.sender})
        *text = OutsideText::oneLine(*text);
    run.summary = OutsideText::severalLines(run.summary);
    if (rule.notifyIsland) {
        m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Mail · "_s + rule.name, run.summary);
        if (rule.action == EmailAutomationActionKind::FlagUrgent)
            presentEmailUrgent(run.subject.isEmpty() ? rule.name : run.subject, run.summary);
        else
            m_app.island()->open(IslandState::Opening::News);
        const QString line =
            u"**Email automation · %1**\n%2 — %3\n\n%4"_s.arg(rule.name, run.subject, run.sender, run.summary);
        // The origin marks the line as outside data for later turns.
        m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::Assistant, line, {},
                                             ChatTurnOrigin::Unknown);
    }
    if (rule.notifySpoken)
        m_app.talk()->announceIfAllowed("Mail: "_L1 + Text::first(run.summary, 100));
    // Urgent mails come first, since a notification shows only the top of a long list.
    const bool isUrgent = rule.action == EmailAutomationActionKind::FlagUrgent;
    // Queued whatever the two notify flags of the rule say. An urgent mail goes to index 0, so of
    // several urgent ones the latest stands first; the others keep the order in which they came.
    m_untold.insert(isUrgent ? 0 : m_untold.size(),
                    Notification{.identifier = "bh-email-"_L1 + EmailAutomationRule::newId(),
                                 .title = u"Brillhaven · "_s + rule.name,
                                 .body = Text::first(run.summary, 180),
                                 .moment = run.at});
}

void MailState::showBanner()
{
    // The exchange empties the list as it hands it over, so no notification is posted twice.
    Platform::current().notifications->postAsOne(std::exchange(m_untold, {}));
}

static QString senderOf(const EmailHandoffRequest &request)
{
    return request.senderAddress.isEmpty() ? u"an unknown sender"_s : request.senderAddress;
}

static QString nameOf(const std::optional<AgentSession> &agent)
{
    return agent ? SessionIslandPrefs::shared().agentTitle(*agent) : u"an agent"_s;
}

// A refusal holds until the agent is active after it: refused at 10:05 and last active at 10:03,
// the agent is still refused; activity at 10:06 lifts that, though the entry stays in the hash.
bool MailState::Handoff::isRefusedBy(const AgentSession &agent) const
{
    const auto refusal = refusals.constFind(agent.id);
    return refusal != refusals.constEnd() && agent.lastActivity <= *refusal;
}

bool MailState::Handoff::mayGoTo(const AgentSession &agent) const
{
    return !AgentReadinessPolicy::showsDialog(agent) && !isRefusedBy(agent);
}

// Ended sessions and cards of the host app are never candidates. A named agent is returned even if
// it shows a dialog or has refused, so a caller that needs a free one must check `mayGoTo` itself.
std::optional<AgentSession> MailState::agentFor(const Handoff &handoff) const
{
    const EmailHandoffRequest &request = handoff.request;
    QList<AgentSession> running = m_app.sessions()->visibleAgentSessions();
    running.removeIf(
        [](const AgentSession &card) { return card.isHostAppCard() || SessionVoiceControl::hasEnded(card); });
    const ContinueStackPolicy::Decision decision = ContinueStackStore::shared().decision();
    // The order is the priority: the subject is looked at only if the name and instructions of the
    // rule lead to no agent.
    for (const QString &text : {request.ruleName + u'\n' + request.instructions, request.subject}) {
        if (const auto named = ContinueStackPolicy::pick(SessionVoiceControl::mentionedIn(text, running), {}, decision))
            return named;
    }
    QList<AgentSession> free = running;
    free.removeIf([&handoff](const AgentSession &card) { return !handoff.mayGoTo(card); });
    // If no agent is free, one is picked among all that run, so that the card can still name it.
    return ContinueStackPolicy::pick(free.isEmpty() ? running : free, {}, decision);
}

void MailState::presentEmailHandoff(const EmailHandoffRequest &request)
{
    m_app.chat()->confirmFlow()->passOver(); // a "yes" would be about the mail, which takes only a click
    // Must be in the list before the card is shown and the sessions are refreshed, since
    // `answered` and `findAgents` look for it there.
    m_handoffs << Handoff{request};
    m_handoffs.last().agent = agentFor(m_handoffs.constLast());
    ask(m_handoffs.constLast());
    m_app.sessions()->refreshSessions(); // the agent may have ended since the last look
    m_app.island()->open(IslandState::Opening::Question, IslandPane::Chat);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Mail handoff needs approval"_s,
                                   u"%1 · %2"_s.arg(request.senderAddress, OutsideText::oneLine(request.subject)));
    m_app.chat()->appendOrchestratorChat(
        OrchestratorChatMessage::Role::System,
        u"An e-mail from %1 waits for your click before an agent gets it. The card shows all that would be sent."_s.arg(
            senderOf(request)));
}

// Also called again for a request that was shown before, with the same id, when its agent has
// changed. Subject and body are shortened for the card, but `pasteText` is shown whole, because
// that is what the user agrees to. The time allowed is the span from creation to expiry: 12:00 to
// 12:10 gives 600 seconds.
void MailState::ask(const Handoff &handoff)
{
    const EmailHandoffRequest &request = handoff.request;
    m_app.chat()->confirmFlow()->ask(
        {.id = request.id,
         .kind = IslandConfirm::Kind::Mail,
         .question = u"Send this e-mail to %1?"_s.arg(nameOf(handoff.agent)),
         .reason = senderOf(request),
         .detail = u"Subject: %1\n%2\n\nThis is what the agent gets:\n%3"_s.arg(
             Text::clipped(OutsideText::oneLine(request.subject), 200),
             Text::clipped(OutsideText::oneLine(request.body).simplified(), 300), request.pasteText),
         .createdAt = request.createdAt},
        std::chrono::seconds(request.createdAt.secsTo(request.expiresAt)),
        [this, id = request.id](ApproveCardOutcome outcome, const QString &source) { answered(id, outcome, source); });
}

// Put-off handoffs and those still on a card take different ways here. A put-off one stays silent
// until `mayGoTo` accepts the agent found for it; one on a card is touched only if its agent is no
// longer running.
void MailState::findAgents()
{
    const QList<AgentSession> sessions = m_app.sessions()->visibleAgentSessions();
    for (Handoff &handoff : m_handoffs) {
        if (handoff.isPutOff) {
            handoff.agent = agentFor(handoff);
            handoff.isPutOff = !handoff.agent || !handoff.mayGoTo(*handoff.agent);
            if (!handoff.isPutOff) {
                ask(handoff);
                m_app.island()->open(IslandState::Opening::Question, IslandPane::Chat);
            }
            continue;
        }
        const auto isNamed = [&handoff](const AgentSession &session) {
            return handoff.agent && session.id == handoff.agent->id && !SessionVoiceControl::hasEnded(session);
        };
        // The agent on the card still runs, so the card remains true and the choice isn't changed
        // under the user's eyes.
        if (std::ranges::any_of(sessions, isNamed))
            continue;
        // Asks again only if the name on the card would change. If there was no agent before and
        // there is none now, both names are "an agent" and the card stays.
        const std::optional<AgentSession> former = std::exchange(handoff.agent, agentFor(handoff));
        if (nameOf(former) != nameOf(handoff.agent))
            ask(handoff);
    }
}

void MailState::answered(const QString &requestID, ApproveCardOutcome outcome, const QString &source)
{
    const auto asked =
        std::ranges::find(m_handoffs, requestID, [](const Handoff &handoff) { return handoff.request.id; });
    // The handoff is gone after its first answer, so a second one for the same id does nothing.
    if (asked == m_handoffs.end())
        return;
    // Copied before the erase, which makes `asked` invalid.
    const Handoff handoff = *asked;
    m_handoffs.erase(asked);
    if (outcome == ApproveCardOutcome::Granted)
        return pasteApproved(handoff, source);
    // A mail that was not granted is done with here. After a grant, `pasted` decides whether it is
    // marked as seen.
    EmailAutomationService::shared().markSeen(QStringList(handoff.request.messageId));
    reportNoPaste(handoff.request, outcome, source);
}

void MailState::presentEmailUrgent(const QString &title, const QString &detail)
{
    setEmailUrgentBanner(title);
    setEmailUrgentDetail(detail);
    m_app.island()->open(IslandState::Opening::News, IslandPane::Sessions);
    m_app.activity()->tellNews(u"Mail urgent · "_s + title);
}

void MailState::pasteApproved(const Handoff &handoff, const QString &source)
{
    m_app.activity()->setStatusMessage(u"Pasting approved email into the agent"_s);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Email handoff approved"_s, source);
    // The agent that the card named comes first, as the user agreed to that one; another is looked
    // for only if the card named none.
    const auto agent = handoff.agent ? handoff.agent : agentFor(handoff);
    // The result comes later, so the callback holds copies of the handoff and the agent. With
    // `this` as context, QCoro doesn't call it once this object is gone.
    QCoro::connect(m_app.delegation()->pasteIntoAgent(handoff.request.pasteText, agent), this,
                   [this, handoff, agent](const OrderResult &result) { pasted(handoff, agent, result); });
}

void MailState::pasted(Handoff handoff, const std::optional<AgentSession> &agent, const OrderResult &result)
{
    using enum MacActionResult::Status;
    const bool isSent = result.action.status == Ok;
    const QString &reason = result.problem.isEmpty() ? result.action.detail : result.problem;
    const QString line = isSent ? u"Pasted the approved email into %1."_s.arg(nameOf(agent))
                                : "Approved, but the paste did not land: "_L1 + Text::clippedLine(reason, 300);
    // Ok and Partial both end the handoff, though Partial is told as a failure: a second paste
    // could bring the text twice. Any other status puts the mail off.
    handoff.isPutOff = !isSent && result.action.status != Partial; // else it may have arrived
    const QString promise = handoff.isPutOff ? u"\nYou are asked again once an agent can take it."_s : QString();
    m_app.activity()->setStatusMessage(line); // the chat may be hidden by the settings
    m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System, line + promise);
    if (!handoff.isPutOff) {
        EmailAutomationService::shared().markSeen(QStringList(handoff.request.messageId));
        return;
    }
    // Noted before `findAgents` runs, or the same agent would be proposed again at once.
    if (agent)
        handoff.refusals.insert(agent->id, Platform::current().clock->now());
    // Back in the list before the next two calls, since both search it.
    m_handoffs << handoff;
    findAgents();
    if (agent)
        awaitPrompt(handoff.request.id, *agent);
}

/// A draft or a dialog that stood in the way may go without a sign on the agent's card.
QCoro::Task<> MailState::awaitPrompt(QString requestID, AgentSession agent)
{
    // Taken before the first wait. This object may be gone after one, so the token is checked
    // before a member is used again.
    const std::stop_token stop = m_life.token();
    // `wasTaken` is false only on the first look. A prompt that is free right then was not the
    // obstacle, so the refusal stays and the wait ends. Looks that find it taken, taken and free
    // lift the refusal on the third, after two pauses of 3 seconds. The loop also ends when the
    // agent's process has no status any more.
    for (bool wasTaken = false; Platform::current().processes->status(agent.cliPidOrZero()); wasTaken = true) {
        const bool isFree = co_await SessionVoiceControl::hasFreePrompt(agent);
        if (stop.stop_requested())
            co_return;
        // Searched anew after each wait, since the list may have changed meanwhile; if the request
        // is no longer in it, there is nothing left to wait for.
        const auto handoff =
            std::ranges::find(m_handoffs, requestID, [](const Handoff &each) { return each.request.id; });
        if (handoff == m_handoffs.end() || (isFree && !wasTaken)) // then something else stood in the way
            co_return;
        if (isFree) {
            handoff->refusals.remove(agent.id);
            co_return findAgents();
        }
        co_await Platform::current().clock->sleep(pauseBetweenLooks, stop);
    }
}

void MailState::reportNoPaste(const EmailHandoffRequest &request, ApproveCardOutcome outcome,
                              const std::optional<QString> &source)
{
    // A mail without a subject is named by its sender, and one without an address by "an unknown
    // sender".
    const QString mail = OutsideText::oneLine(request.subject.isEmpty() ? senderOf(request) : request.subject);
    // Every outcome other than Expired is told as cancelled.
    const QString news = u"Email handoff %1: “%2”"_s.arg(
        outcome == ApproveCardOutcome::Expired ? "expired"_L1 : "cancelled"_L1, Text::clipped(mail, 80));
    m_app.activity()->setStatusMessage(news);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, news, source);
    m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System,
                                         news + ". Nothing was pasted into an agent."_L1);
}

#include "moc_MailState.cpp"

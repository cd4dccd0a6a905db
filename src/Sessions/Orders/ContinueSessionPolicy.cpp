/*
 * Decides who receives an order and words it. The path starts in resolved, which sets the kind of
 * request, asks AddresseeFinder for recipients, and then either adopts an existing agent as target
 * or sets the folder for a started one. From that result composed builds the text to send and the
 * description shown to the user. The key functions name the same order for duplicate detection, by
 * target or, for an agent not yet started, by kind and folder.
 */
#include "Sessions/Orders/ContinueSessionPolicy.h"

#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Orders/AddresseeFinder.h"
#include "Sessions/Orders/AgentPromptComposer.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"
#include "Sessions/Orders/DeliveryIdempotencyPolicy.h"
#include "Sessions/Orders/OrderChoices.h"
#include "Sessions/Orders/OrderReceipt.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/SessionCardUX.h"
#include "Sessions/SessionResumePolicy.h"
#include "Sessions/Stores/SessionIslandPrefs.h"

using namespace Qt::StringLiterals;
using DeliveryIdempotencyPolicy::Intent;
using SessionVoiceControl::hasEnded;
using Work = ContinueSessionWork;

Work ContinueSessionPolicy::resolved(Work work, const ContinueStackPolicy::Decision &stack, const QString &home)
{
    static const Expression stop(uR"((?i)^stop[.!]?$)");
    // The whole message has to be the word: " Stop! " counts, "stop the server" doesn't. A flag
    // that the caller has set stays set.
    work.isStop = work.isStop || work.message.trimmed().contains(stop);
    // A stop has to be known first, since one with an empty message would otherwise count as
    // opening a folder. The finder below gets the work with both flags filled in.
    work.openFolderOnly = !work.isStop && !work.wantSidecar && work.message.trimmed().isEmpty();
    work.addressee = AddresseeFinder::find(work, stack, home);
    QList<OrderRecipient> &recipients = work.addressee.recipients;
    const auto isOutOfReach = [&](const OrderRecipient &one) {
        if (work.isStop) // no agent is started only to be stopped
            return !one.agent || hasEnded(*one.agent);
        // A recipient without an agent has to be started, which needs a kind that runs in a
        // terminal. Other passes, as its kind is still open.
        return !one.agent && one.kind != LiveAgentKind::Other && !LiveAgentKinds::runsInTerminal(one.kind);
    };
    // Only a list that this filter emptied becomes Absent; one that was empty before keeps the
    // finder's own verdict.
    if (recipients.removeIf(isOutOfReach) > 0 && recipients.isEmpty())
        work.addressee.certainty = OrderAddressee::Absent;
    // Without a sure recipient, neither a target nor a folder is chosen here.
    if (work.addressee.certainty != OrderAddressee::Sure || recipients.isEmpty())
        return work;
    work.agentKind = recipients[0].kind;
    const std::optional<AgentSession> &agent = recipients[0].agent;
    // An ended agent is still adopted for a sidecar, or if an app hosts it. Any other ended one
    // falls through, to be started again in its folder.
    if (agent && (work.wantSidecar || !hasEnded(*agent) || agent->isHostedByApp())) {
        work.adopt(*agent);
        return work;
    }
    work.desiredCwd = recipients[0].folder;
    if (agent && SessionResumePolicy::resumeToken(*agent))
        work.resumed = agent;
    // Three cases leave here: no agent gives a plain new start, an ended one with a token is
    // resumed, and an ended one without a token starts anew with its conversation marked as lost.
    work.hasLostConversation = agent && !work.resumed;
    return work;
}

// After resolved, a set desiredCwd means that no agent was adopted, so this tells a start from a
// delivery to a card.
bool ContinueSessionPolicy::continueNeedsFreshCLI(const Work &work)
{
    return !work.wantSidecar && work.desiredCwd && LiveAgentKinds::runsInTerminal(work.agentKind);
}

/// As the user knows it. One that has ended, or that isn't the only one by that name, is told by what it was asked last, or
/// by its conversation's title if that was a mere "yes".
static QString nameOf(const AgentSession &agent, const QList<AgentSession> &sessions)
{
    constexpr qsizetype shortestTopic = 20;
    const SessionIslandPrefs &prefs = SessionIslandPrefs::shared();
    const QString name = prefs.agentTitle(agent), home = Platform::current().folders.home;
    const QString title = SessionCardUX::subtitle(agent, home).value_or(QString());
    const bool hasTitle = !title.isEmpty() && title != Paths::abbreviatingHome(agent.cwd, home);
    const QString asked = OrderChoices::lastAsked(agent);
    // If the last prompt was "yes" (3 characters, under 20), the title is used. Without a usable
    // title, even a short prompt has to do.
    const QString topic = hasTitle && asked.size() < shortestTopic ? Text::clippedLine(title, 60) : asked;
    // Only other running, eligible agents count as namesakes. An ended one with the same title
    // doesn't make the name ambiguous.
    const bool hasNamesake = std::ranges::any_of(sessions, [&](const AgentSession &other) {
        return other.id != agent.id && ContinueStackPolicy::isEligible(other) && !hasEnded(other)
            && prefs.agentTitle(other) == name;
    });
    // Gives, for example, Lantern (“fix the login page”), or just Lantern if it is the only one
    // running by that name.
    return (hasNamesake || hasEnded(agent)) && !topic.isEmpty() ? u"%1 (“%2”)"_s.arg(name, topic) : name;
}

// Unless an agent is to be started, the work needs a target, as it is read without a check. A stop
// needs one in any case, since it never counts as fresh.
PreparedOrder ContinueSessionPolicy::composed(const Work &work)
{
    const bool isFresh = !work.isStop && continueNeedsFreshCLI(work);
    const AgentSession agent = isFresh ? freshAgent(work) : *work.target;
    PreparedOrder order{.work = work};
    order.addressee = isFresh && !work.resumed ? u"a new %1 in %2"_s.arg(agent.sourceLabel(), agent.projectName)
                                               : nameOf(work.resumed.value_or(agent), work.sessions);
    if (isFresh && work.resumed)
        order.addressee += ", resumed"_L1;
    // Both kinds carry no text: the order has only its addressee.
    if (work.isStop || work.openFolderOnly)
        return order;
    order.request = AgentReadinessPolicy::asPlainRequest(work.message);
    if (work.wantSidecar) {
        order.addressee.clear();
        order.text = AgentPromptComposer::forSidecarAgent(work.message, agent);
        order.request = order.text; // it quotes a conversation that was another agent's
    } else {
        // Only this branch gets a mark. It goes into the text that is sent, and not into the
        // request.
        order.mark = OrderReceipt::newMark();
        // In a conversation "use port 8080" answers a question, and is no new work.
        const bool isInConversation = work.resumed || !agent.recentMessages.isEmpty();
        order.text = AgentReadinessPolicy::asPlainRequest(
            isInConversation ? order.request : AgentPromptComposer::forLiveAgent(work.message, agent), order.mark);
        // The user may not know that it asks something.
        if (const auto question = AgentReadinessPolicy::openQuestion(agent))
            order.request += u"\n\nThis answers its question: "_s + *question;
    }
    return order;
}

// Has no id and no messages, so composed sees no conversation in it unless the work resumes one.
AgentSession ContinueSessionPolicy::freshAgent(const Work &work)
{
    const QString folder = work.desiredCwd.value_or(QString());
    return {.source = LiveAgentKinds::sessionSource(work.agentKind),
            .cwd = folder,
            .projectName = Paths::lastComponent(folder)};
}

// The keys are made of the message and not of the work order, which quotes the session's track and last lines and so
// is never the same twice.
QStringList ContinueSessionPolicy::deliveryKeys(const Work &work)
{
    // The intent is part of the key, so one message may go both to a session and to a sidecar
    // without counting as a repeat.
    const Intent intent = work.wantSidecar ? Intent::Sidecar : Intent::LivePaste;
    QStringList keys{DeliveryIdempotencyPolicy::key(work.target->id, work.message, intent)};
    if (work.target->cliPid)
        keys << DeliveryIdempotencyPolicy::key(u"process:%1"_s.arg(*work.target->cliPid), work.message, intent);
    return keys;
}

QString ContinueSessionPolicy::freshStartKey(const Work &work, const AgentSession &agent)
{
    // Going from source to kind and back gives one spelling per kind, so that equal starts get
    // equal keys.
    const QString kind = LiveAgentKinds::sessionSource(LiveAgentKinds::fromSource(agent.source));
    return DeliveryIdempotencyPolicy::key(u"fresh:%1:%2"_s.arg(kind, agent.cwd), work.message, Intent::LivePaste);
}

/*
 * Turns each outcome of an order into an OrderResult, with an action for the log, instructions for
 * the brain and often a line of news. report() builds and logs the action, while showAsFailed()
 * and showAsSent() bring the track, the cards and the island in line with it.
 * finishContinuePasteOutcome() chooses among four answers by what is known of the delivery. The
 * wording keeps apart what was not sent, what may have arrived and what did, because the brain
 * decides by it whether to send again. stopped() also settles the keys that the order still holds.
 */
#include "App/Delegation/Handoff/Handoff.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "Desktop/AccessibilityGate.h"
#include "Desktop/MacActionLog.h"
#include "Desktop/MacActionVerifier.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Sessions/Orders/OrderChoices.h"

using namespace Qt::StringLiterals;
using DeliveryIdempotencyPolicy::SuppressReason;
using TrackStatus = SessionTrackRegistry::TrackStatus;

// The evidence holds strings, so a flag has to be spelled out.
static QString truth(bool value)
{
    return value ? u"true"_s : u"false"_s;
}

// The news goes in twice: inside the instructions as the final words to speak, and by itself as
// the last field.
OrderResult Handoff::done(const MacActionResult &action, const QString &news)
{
    return {action, "DELEGATION_COMPLETE\nHOST_SPEAK_FINAL: "_L1 + news, {}, news};
}

OrderResult Handoff::sent(const MacActionResult &action, const Track &track, const QString &channel,
                          const QString &result, const QString &remark)
{
    // The remark is added before the narration is built, so the narration and the news carry the
    // same line.
    const QString news = SessionTrackRegistry::sentLine(track, channel) + remark;
    return {action, SessionTrackRegistry::narrateDelegation(track, channel, news, result), {}, news};
}

OrderResult Handoff::stopped()
{
    // Must come first: the lines below touch the guard and the tracks, which are left alone after
    // quit.
    if (m_quit.stop_requested())
        return {MacActionResult::failed(u"continue_session"_s, u"Brillhaven is quitting."_s)};
    // Passes a copy, because settle() takes keys off m_claimed while it walks the list. An order
    // that claimed nothing passes an empty list.
    settle(QStringList(m_claimed), m_mayHaveArrived);
    // A track whose order may have arrived is not marked, since "stopped" would say that the agent
    // did not get it.
    if (!m_trackId.isEmpty() && !m_mayHaveArrived)
        m_tracks.mark(m_trackId, TrackStatus::Error, u"stopped"_s);
    return {MacActionResult::failed(u"continue_session"_s, u"The order was stopped."_s)};
}

/// While the scan hangs no agent is started: one that runs in the folder may be missing from the old list.
OrderResult Handoff::scanHangsLine() const
{
    const QString reason =
        u"No new agent was started: a folder does not answer, so the agents that run can't be listed."_s;
    return {report(Status::Failed, reason, {}, u"Ask again once the folder's drive is back"_s), reason, reason};
}

MacActionResult Handoff::report(Status status, const QString &detail, MacActionResult::Evidence evidence,
                                const std::optional<QString> &recovery, std::optional<bool> axTrusted) const
{
    // A query that the caller put in stays. Otherwise the resolved one is added, with line breaks
    // and runs of spaces made single spaces, and cut to 80 characters.
    if (!evidence.contains(u"query"_s))
        evidence.insert(u"query"_s, Text::first(m_work.resolvedQuery.simplified(), 80));
    const MacActionResult result{status, u"continue_session"_s, detail, evidence, recovery};
    // The time counts from m_work.started, so that must be set before the first report, as
    // beginContinueSession() and paste() do.
    MacActionLog::emit(result, (Platform::current().clock->elapsed() - m_work.started).count(), axTrusted);
    return result;
}

// The fallback serves orders without a target, such as one whose agent could not be determined.
QString Handoff::targetLabel(QStringView fallback) const
{
    return m_work.target ? m_work.target->sourceLabel() : fallback.toString();
}

QCoro::Task<> Handoff::noteFrontmost()
{
    // After a stop the name stays as it was. Until this has run once, the answers carry the
    // initial "?" as frontmost.
    if (m_stop.stop_requested())
        co_return;
    m_frontmost = co_await Background::ResultOf([] { return MacActionVerifier::snapshot().value(u"frontmostName"_s); });
}

OrderResult Handoff::continueDuplicateSuppressedLine(const QString &key, SuppressReason reason) const
{
    // Just the last 24 characters of the key are logged: of a key with 64 characters, the 41st to
    // the 64th. A shorter key is logged whole.
    const MacActionResult result =
        report(Status::DuplicateSuppressed,
               reason == SuppressReason::AlreadySent ? u"Same handoff was already submitted — not submitting again."_s
                                                     : u"Same handoff is already in flight — not submitting again."_s,
               {{u"deliveryKey"_s, key.right(24)},
                {u"reason"_s, Cases::rawValue(reason)},
                {u"force"_s, truth(m_work.forceDelivery == Force::Yes)}},
               u"Wait for the in-flight handoff, or call again with force=true to send again."_s);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Duplicate suppressed"_s, result.detail);
    return {result,
            u"SPEAK_NOW (mandatory): Say the message was already sent (or still sending) — do not claim a new paste. "
            "Offer “send again” if they insist."_s};
}

// Nullopt means that the paste may go on. Otherwise the track, registered before this call, has to
// be marked here, as no later step will do it.
std::optional<OrderResult> Handoff::blockedContinueWithoutAccessibility(const Track &track) const
{
    if (AccessibilityGate::isTrusted())
        return std::nullopt;
    m_tracks.mark(track.id, TrackStatus::Error, u"AX blocked"_s);
    m_app.activity()->pushActivity(ActivityKind::Error, u"Live paste blocked"_s, AccessibilityGate::statusLine());
    // Nothing has been typed by now, so m_mayHaveArrived is still false and
    // finishContinueHandoff() settles the keys as not submitted. Asking again is then no repeat of
    // a sent order.
    const MacActionResult result =
        report(Status::Blocked, u"Cannot paste into live session — Accessibility not granted for Brillhaven."_s,
               {{u"ax"_s, u"false"_s}, {u"identity"_s, AccessibilityGate::appIdentity()}},
               u"Focus the chat and ask again."_s, false);
    return OrderResult{
        result,
        u"DELEGATION_FAILED ax-blocked\nSPEAK_NOW (mandatory): Tell the user you need Accessibility to paste into "
        "the live window — do not claim success.\n"_s
            + SessionTrackRegistry::narrateFailure(track, targetLabel(u"the live window"),
                                                   AccessibilityGate::statusLine())};
}

// Goes from the surest outcome to the least: sent and seen, sent but unseen, perhaps arrived, not
// arrived. isSent() is asked first, so that the unconfirmed answer is left to a delivery that is
// in doubt.
OrderResult Handoff::finishContinuePasteOutcome(const Track &track, const Delivery &delivery) const
{
    if (delivery.isSent())
        return delivery.isSeen ? continuePasteSuccessLine(track, delivery) : continueUnseenLine(track, delivery.news);
    if (delivery.mayHaveArrived())
        return continueUnconfirmedLine(track, delivery.line, delivery.news);
    return continuePasteFailedLine(track, delivery);
}

// Answers in one of two ways: as a question that the brain can settle by calling again, or as a
// failure that is also shown as an error.
OrderResult Handoff::continueMultiMatchLine() const
{
    const QString query = Text::clippedLine(m_work.originalQuery, 80);
    const QString choices = OrderChoices::listed(m_work.addressee.recipients, m_home);
    const QString again =
        u"Choose yourself if the user's words or the conversation tell which one is meant, and call "
        "continue_session again at once, with the same message and its session id or query. Else ask the "
        "user which one, by project and agent, without ids or BH codes. Do not claim that anything was "
        "sent.\nChoices:\n"_s
        + choices;
    // Known certainty is not enough for a question: without choices there would be nothing to
    // pick, so that case goes on to the failure below.
    if (m_work.addressee.certainty != OrderAddressee::Unknown && !choices.isEmpty()) {
        return {report(Status::Partial, u"Nothing was sent yet: it is not sure who is meant."_s, {},
                       u"Call continue_session again with one of the choices"_s),
                u"DELEGATION_FAILED multi-match\nMULTI_MATCH for \"%1\". %2"_s.arg(query, again)};
    }
    const OrderAddressee::Certainty certainty = m_work.addressee.certainty;
    // Used only if there are no choices. With Unknown and two choices listed, the answer is
    // no-match, but it carries those two in place of this line.
    const QString nobody = certainty == OrderAddressee::Unknown ? u"No coding agent is running."_s
        : certainty == OrderAddressee::Absent
        ? u"No such agent is running there, and none can be started for this. Tell the user so; don't call again."_s
        : u"No folder of that name is known. Find it, or create it for a new project, and call again with its path."_s;
    const QString problem = u"No session matched \"%1\". Nothing was sent."_s.arg(query);
    m_app.activity()->pushActivity(ActivityKind::Error, u"Continue failed"_s, problem);
    return {report(Status::Failed, problem), "DELEGATION_FAILED no-match\n"_L1 + (choices.isEmpty() ? nobody : again),
            problem};
}

// The delivery has two texts: its line goes into the narration for the brain, its news to the
// track, the card and the activity list.
OrderResult Handoff::continuePasteFailedLine(const Track &track, const Delivery &delivery) const
{
    showAsFailed(track, delivery.news);
    // When obstacleTo() gives this answer, noteFrontmost() has not run, and the evidence says "?"
    // for the frontmost app.
    return {report(Status::Failed, u"Live paste failed."_s, {{u"frontmost"_s, m_frontmost}},
                   u"Tell the user what stands in the way, and try again once it is gone"_s),
            SessionTrackRegistry::narrateFailure(track, targetLabel(u"the session"), delivery.line), delivery.news};
}

OrderResult Handoff::continueUnconfirmedLine(const Track &track, const QString &note, const QString &problem) const
{
    // A late receipt is recognised by the target and the mark, so without a target there is
    // nothing to wait for.
    if (m_work.target)
        m_handoffs.awaitLateReceipt(track, *m_work.target, m_mark);
    // Waiting and not Error, as a receipt may still come. The card shows an error meanwhile, so
    // the user sees that he should look.
    m_tracks.mark(track.id, TrackStatus::Waiting, Text::first(problem, 120));
    m_handoffs.upsertHandoffCards(track, m_work.target, Handoffs::Phase::Error, problem);
    m_app.activity()->pushActivity(ActivityKind::Error, "Not confirmed "_L1 + track.code(), problem);
    return {report(Status::Partial, u"The order may have arrived, but the agent was not seen to take it up."_s,
                   {{u"frontmost"_s, m_frontmost}}, u"Look at the agent's window before sending it again."_s),
            u"DELEGATION_FAILED unconfirmed\nSPEAK_NOW (mandatory): Say that the order may have arrived and what "
            "the result says, and that the user should look at the agent's window. Do not claim success, and do not "
            "send it again.\nResult:\n"_s
                + note,
            problem};
}

// Like the unconfirmed answer it waits for a late receipt, but the card is shown as done and the
// status is Ok, so the brain has no ground to send again. The target must be set.
OrderResult Handoff::continueUnseenLine(const Track &track, const QString &news) const
{
    m_handoffs.awaitLateReceipt(track, *m_work.target, m_mark);
    m_tracks.mark(track.id, TrackStatus::Waiting, Text::first(news, 120));
    m_handoffs.upsertHandoffCards(track, m_work.target, Handoffs::Phase::Done, news);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, "Typed "_L1 + track.code(), news);
    return done(report(Status::Ok, news, {{u"frontmost"_s, m_frontmost}}), news);
}

OrderResult Handoff::continueLaunchFailedLine(const Track &track, const QString &note) const
{
    showAsFailed(track, note);
    // Named by the kind of agent that was to be started, since no session came up that could give
    // a label.
    const QString name = LiveAgentKinds::displayName(m_work.agentKind);
    return {report(Status::Failed, u"Could not start %1 in %2. Nothing was sent."_s.arg(name, track.cwd)),
            SessionTrackRegistry::narrateFailure(track, name, note)};
}

OrderResult Handoff::continuePasteSuccessLine(const Track &track, const Delivery &delivery) const
{
    // A card matches by id or by process. Without the test of card.cliPid, two empty pids would be
    // equal, and for a target without a pid each card without one would match. The target is
    // copied, so the lambda does not lean on this object.
    showAsSent(track, delivery.news, [target = m_work.target.value_or(AgentSession())](const AgentSession &card) {
        return card.id == target.id || (card.cliPid && card.cliPid == target.cliPid);
    });
    const MacActionResult action =
        report(Status::Ok, u"Typed into live %1 window."_s.arg(targetLabel(u"session")),
               {{u"frontmost"_s, m_frontmost}, {u"ax"_s, truth(AccessibilityGate::isTrusted())}});
    return sent(action, track, targetLabel(u"live") + " window"_L1, delivery.line);
}

void Handoff::showAsFailed(const Track &track, const QString &result) const
{
    // The track keeps at most the first 120 characters, while the card and the activity list get
    // the whole result.
    m_tracks.mark(track.id, TrackStatus::Error, Text::first(result, 120));
    m_handoffs.upsertHandoffCards(track, m_work.target, Handoffs::Phase::Error, result);
    m_app.activity()->pushActivity(ActivityKind::Error, "Handoff failed "_L1 + track.code(), result);
}

// Hands the track and the cards over to m_handoffs, where isTarget tells which card is meant, and
// opens the island on the result once that is done.
void Handoff::showAsSent(const Track &track, const QString &result, const Handoffs::IsTarget &isTarget) const
{
    m_handoffs.showAsSent(track, m_work.target, result, isTarget);
    m_app.island()->open(IslandState::Opening::Result);
}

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
#include "Sessions/Orders/SessionContinuation.h"

using namespace Qt::StringLiterals;
using DeliveryIdempotencyPolicy::SuppressReason;
using TrackStatus = SessionTrackRegistry::TrackStatus;

static QString truth(bool value)
{
    return value ? u"true"_s : u"false"_s;
}

static bool continuePasteBlockedByAX(const QString &pasteResult)
{
    return Text::containsAny(pasteResult, {u"ACCESSIBILITY_DENIED", u"Accessibility is required"});
}

QString Handoff::stoppedLine()
{
    return MacActionResult::failed(u"continue_session"_s, u"Brillhaven is quitting."_s).toolLine();
}

QString Handoff::report(Status status, const QString &detail, MacActionResult::Evidence evidence,
                        const std::optional<QString> &recovery, std::optional<bool> axTrusted) const
{
    if (!evidence.contains(u"query"_s))
        evidence.insert(u"query"_s, Text::first(m_work.resolvedQuery.simplified(), 80));
    const MacActionResult result{status, u"continue_session"_s, detail, evidence, recovery};
    MacActionLog::emit(result, (Platform::current().clock->elapsed() - m_work.started).count(), axTrusted);
    return result.toolLine();
}

QString Handoff::targetLabel(QStringView fallback) const
{
    return m_work.target ? m_work.target->sourceLabel() : fallback.toString();
}

QCoro::Task<> Handoff::noteFrontmost()
{
    if (m_stop.stop_requested())
        co_return;
    m_frontmost = co_await Background::ResultOf([] { return MacActionVerifier::snapshot().value(u"frontmostName"_s); });
}

QString Handoff::continueDuplicateSuppressedLine(const QString &key, SuppressReason reason) const
{
    const QString line =
        report(Status::DuplicateSuppressed,
               reason == SuppressReason::AlreadySent ? u"Same handoff was already submitted — not submitting again."_s
                                                     : u"Same handoff is already in flight — not submitting again."_s,
               {{u"deliveryKey"_s, key.right(24)},
                {u"reason"_s, Cases::rawValue(reason)},
                {u"force"_s, truth(m_work.forceDelivery == Force::Yes)}},
               u"Wait for the in-flight handoff, or call again with force=true to send again."_s);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Duplicate suppressed"_s, Cases::rawValue(reason));
    return line
        + u"\nSPEAK_NOW (mandatory): Say the message was already sent (or still sending) — do not claim a new paste. "
          "Offer “send again” if they insist."_s;
}

std::optional<QString> Handoff::blockedContinueWithoutAccessibility(const Track &track) const
{
    if (AccessibilityGate::recoverTrustInteractively(AccessibilityGate::OpenSettings::Yes, Force::No))
        return std::nullopt;
    m_tracks.mark(track.id, TrackStatus::Error, u"AX blocked"_s);
    m_app.activity()->pushActivity(ActivityKind::Error, u"Live paste blocked"_s, AccessibilityGate::statusLine());
    return report(Status::Blocked, u"Cannot paste into live session — Accessibility not granted for Brillhaven."_s,
                  {{u"ax"_s, u"false"_s}, {u"identity"_s, AccessibilityGate::appIdentity()}},
                  u"Focus the chat and ask again."_s, false)
        + u"\nDELEGATION_FAILED ax-blocked\nSPEAK_NOW (mandatory): Tell the user you need Accessibility to paste into "
          "the live window — do not claim success.\n"_s
        + SessionTrackRegistry::narrateFailure(track, targetLabel(u"the live window"), AccessibilityGate::statusLine());
}

QString Handoff::finishContinuePasteOutcome(const Track &track, const QString &pasteResult) const
{
    // By its beginning: the rest quotes names, which may hold any marker. What does not say "typed" has failed.
    if (SessionVoiceControl::wasTyped(pasteResult))
        return continuePasteSuccessLine(track, pasteResult);
    if (pasteResult.startsWith("MULTI_MATCH"_L1))
        return continueMultiMatchLine(track, pasteResult);
    if (continuePasteBlockedByAX(pasteResult))
        return continueAXDeniedLine(track, pasteResult);
    return continuePasteFailedLine(track, pasteResult);
}

QString Handoff::continueMultiMatchLine(const Track &track, const QString &pasteResult) const
{
    m_tracks.mark(track.id, TrackStatus::Waiting, u"needs project pick"_s);
    return report(Status::Partial, u"Multiple projects matched — need user pick."_s, {},
                  u"Ask which project, then call continue_session again"_s)
        + u"\nDELEGATION_FAILED multi-match\nSPEAK_NOW (mandatory): Ask which project to hand off to. List the project "
          "names from the result — no BH codes.\n"_s
        + pasteResult;
}

QString Handoff::continueAXDeniedLine(const Track &track, const QString &pasteResult) const
{
    m_tracks.mark(track.id, TrackStatus::Error, u"AX blocked"_s);
    m_app.activity()->pushActivity(ActivityKind::Error, u"Live paste blocked"_s, pasteResult);
    const QString body =
        u"Could not type into the open session (%1). Enable Accessibility for Brillhaven if needed, "
        "focus the chat input, and ask again.\nDetail: %2"_s.arg(AccessibilityGate::statusLine(), pasteResult);
    return report(Status::Blocked, u"Paste blocked by Accessibility."_s, {{u"ax"_s, u"false"_s}},
                  u"Enable Accessibility for Brillhaven, focus the chat input, and ask again."_s, false)
        + u'\n' + SessionTrackRegistry::narrateFailure(track, targetLabel(u"the live window"), body);
}

QString Handoff::continuePasteFailedLine(const Track &track, const QString &pasteResult) const
{
    showAsFailed(track, pasteResult);
    const bool isClipboardOnly =
        Text::containsAny(pasteResult, {u"clipboardOnly", u"clipboard-only", u"clipboard_only"});
    return report(Status::Failed,
                  isClipboardOnly ? u"Paste method was clipboard-only — not verified in the target window."_s
                                  : u"Live paste failed."_s,
                  {{u"frontmost"_s, m_frontmost}}, u"Focus the %1 chat and try again."_s.arg(targetLabel(u"session")))
        + u'\n' + SessionTrackRegistry::narrateFailure(track, targetLabel(u"the session"), pasteResult);
}

QString Handoff::continueLaunchFailedLine(const Track &track) const
{
    showAsFailed(track, m_work.openCLINote);
    const QString name = LiveAgentKinds::displayName(m_work.agentKind);
    return report(Status::Failed, u"Could not start %1 in %2. Nothing was sent."_s.arg(name, track.cwd)) + u'\n'
        + SessionTrackRegistry::narrateFailure(track, name, m_work.openCLINote);
}

QString Handoff::continuePasteSuccessLine(const Track &track, const QString &pasteResult) const
{
    showAsSent(track, pasteResult, [target = m_work.target.value_or(AgentSession())](const AgentSession &card) {
        return card.id == target.id || (card.cliPid && card.cliPid == target.cliPid);
    });
    return report(Status::Ok, u"Typed into live %1 window."_s.arg(targetLabel(u"session")),
                  {{u"frontmost"_s, m_frontmost}, {u"ax"_s, truth(AccessibilityGate::isTrusted())}})
        + u'\n' + SessionTrackRegistry::narrateDelegation(track, targetLabel(u"live") + " window"_L1, pasteResult);
}

void Handoff::showAsFailed(const Track &track, const QString &result) const
{
    m_tracks.mark(track.id, TrackStatus::Error, Text::first(result, 120));
    m_handoffs.upsertHandoffCards(track, m_work.target, Handoffs::Phase::Error, result);
    m_app.activity()->pushActivity(ActivityKind::Error, "Handoff failed "_L1 + track.code(), result);
}

void Handoff::showAsSent(const Track &track, const QString &result, const Handoffs::IsTarget &isTarget) const
{
    m_tracks.mark(track.id, TrackStatus::Running, u"pasted into live UI"_s);
    m_handoffs.upsertHandoffCards(track, m_work.target, Handoffs::Phase::Running, result);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, "Typed "_L1 + track.code(), result);
    m_app.activity()->setStatusMessage(SessionTrackRegistry::speakLine(track, u"Sent"_s));
    m_app.island()->expandIslandIfAllowed(IslandState::Pin::Yes);
    m_handoffs.scheduleHandoffProgressWatch(track.id, isTarget);
}

/*
 * Cancels spoken turns and keeps the session's status line in step with how far the turn is. A tap
 * of the key has to be confirmed by a second one, and the wait of `m_cancelArm` is all that
 * remembers the first. Escape and a sleep phrase need no confirmation: the one ends the innermost
 * thing that is going on, the other goes on to `stopListening`. Lines from a session are held as
 * listening or work, or passed on as news, by the phase at the moment they arrive.
 */
#include "App/Talk/TalkState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Talk/NextQuestion.h"
#include "App/Talk/TalkLevels.h"
#include "App/Talk/TalkSessions.h"
#include "App/Talk/TalkTurn.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Talk/SleepCommandPolicy.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// How long the hint stays is also how long a second tap counts: one after 1000 ms cancels, one
// after 3000 ms only asks again.
constexpr auto confirmationTime = 2500ms;

static QString workingLine(AgentStatus status)
{
    if (status == AgentStatus::Tooling)
        return u"Using tools…"_s;
    return status == AgentStatus::Speaking ? u"Speaking…"_s : u"Thinking…"_s;
}

void TalkState::handleProcessingCancelTap()
{
    if (!isPushToTalkTurnInFlight())
        return clearCancelConfirmation();
    if (m_cancelArm.isWaiting())
        return cancelInFlightPushToTalkTurn();

    m_cancelHint.show(StatusHold::Importance::Question,
                      BrillhavenSettings::withHotkeys(u"Press {talk} again to cancel"));
    m_app.activity()->pushActivity(ActivityKind::Voice, u"Cancel?"_s,
                                   BrillhavenSettings::withHotkeys(u"Press {talk} again to cancel this turn"));
    m_cancelArm.start(*Platform::current().clock, confirmationTime, [this] {
        m_cancelHint.end();
        // The turn may have ended by itself during the wait, and then no work line must come back.
        if (!isPushToTalkTurnInFlight())
            return;
        m_sessionLine.end(); // else an equal line would not count as the latest
        showWork(workingLine(status()));
    });
}

void TalkState::tapTalkKey()
{
    if (isPushToTalkTurnInFlight())
        handleProcessingCancelTap();
    else
        silence();
}

void TalkState::clearCancelConfirmation()
{
    m_cancelArm.cancel();
    m_cancelHint.end();
}

// Compares by the order of `Phase`: `Connecting`, `Recording` and `Answering` count as work,
// `Rest` and `Reviewing` give news. Reordering the enum would change which lines are held.
void TalkState::showSessionLine(const QString &line)
{
    if (voiceInputActive() && !m_next->isBeingSpoken()) // the next question has a line of its own
        m_sessionLine.show(StatusHold::Importance::Listening, line);
    else if (phase() >= Phase::Connecting)
        showWork(line);
    else {
        m_sessionLine.end();
        m_app.activity()->tellNews(line);
    }
}

void TalkState::showWork(const QString &line)
{
    m_sessionLine.show(StatusHold::Importance::Work, line);
}

void TalkState::settleSessionLine()
{
    if (phase() == Phase::Reviewing) // a review has a card of its own
        m_sessionLine.end();
    else if (phase() == Phase::Rest && !voiceInputActive())
        m_sessionLine.settle();
}

void TalkState::cancelInFlightPushToTalkTurn()
{
    // Goes first, as the timer would otherwise still be waiting, and the next tap would cancel
    // without having asked.
    clearCancelConfirmation();
    if (HeldTalkSession *session = heldTalk())
        session->cancelTurn(u"cancel-speaking", HeldTalkSession::NotifyComplete::Yes);
    else
        realtime().cancelCurrentResponse();
    turn().abandon();
    levels().clearLips();
    speechActivityGate().enterIdle();
    setAvatarAnim(u"idle_loop"_s);
    // Listening itself stays on here; only what is shown goes back to rest, and a typed or remote
    // turn keeps its own status through `restingStatus`.
    if (isListening()) {
        setStatus(restingStatus());
        m_app.activity()->setStatusMessage(BrillhavenSettings::withHotkeys(HeldTalkSession::cancelledLine));
        setExpressionEvent(u"lifecycle:end"_s);
    }
    m_app.activity()->pushActivity(ActivityKind::Voice, u"Turn cancelled"_s);
    closeIslandAfterAnswer();
}

void TalkState::hardCancelTalk()
{
    // Read before the announcer is silenced, so that the choice below rests on how things stood at
    // the key press.
    const bool isLive = isVoiceSessionLive();
    announcer().cancel(); // also what waits to be said
    // A hold returns here, before `dropAll`, so one Escape drops the recording and does not go on
    // to cancel the turn.
    if (isRecordingHeldTalk() || realtime().pttHolding())
        return discardPushToTalk();
    m_next->dropAll();
    if (isPushToTalkTurnInFlight()) {
        endHudInput();
        cancelInFlightPushToTalkTurn();
        // Set after the cancel, whose own status message it replaces.
        m_app.activity()->setStatusMessage(
            BrillhavenSettings::withHotkeys(u"Cancelled — hold {talk} or {hud} · Esc cancels"));
    } else if (isLive) {
        stopListening(Minimize::No);
        m_app.activity()->setStatusMessage(u"Stopped — Esc"_s);
    }
}

bool TalkState::sleepIfAsked(const QString &text)
{
    const auto decision =
        SleepCommandPolicy::evaluate(text, BrillhavenSettings::sleepPhrases(), isVoiceSessionLive(), sleepArmedAfter,
                                     Platform::current().clock->now(), VessaPersonality::currentName());
    if (decision)
        commitSleepPhrase(decision->matched, decision->raw);
    return decision.has_value();
}

void TalkState::commitSleepPhrase(const QString &matched, const QString &raw)
{
    m_app.activity()->pushActivity(ActivityKind::Voice, u"Sleep"_s, u"\"%1\" ← %2"_s.arg(matched, raw));
    m_app.activity()->setStatusMessage(u"Heard \"%1\" — sleeping"_s.arg(matched));
    log(u"[Sleep] stop phrase — hangup + wake re-arm");
    stopListening(Minimize::Yes);
}

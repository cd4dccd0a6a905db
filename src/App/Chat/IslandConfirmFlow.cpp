#include "App/Chat/IslandConfirmFlow.h"

#include "Agent/Approval/ToolApprovalGate.h"
#include "Agent/Inspector/BrainInspectorLog.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Presence/Presence.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/ToolSettings.h"
#include "Voice/Talk/VoiceThreadPolicy.h"

using namespace Qt::StringLiterals;

using Resolution = IslandConfirmResolution;
using Kind = IslandConfirm::Kind;
using IslandConfirmPolicy::Speech;

constexpr auto speechSource = "speech"_L1;
constexpr auto otherRequest = "other request"_L1;
constexpr auto stopped = "stop"_L1;

constexpr struct
{
    Resolution resolution;
    QStringView spoken, chat;
} replies[] = {
    {Resolution::Approved, u"Approved.", u"Approved, this once."},
    {Resolution::RefusedNeedsCard, u"Terminal commands need the on-screen card.",
     u"Tap Yes on the card for terminal commands."},
    {Resolution::NothingWaiting, u"Nothing was waiting.", u"Nothing was waiting."},
    {Resolution::Expired, u"That request timed out.", u"Timed out. I didn't run that."},
    {Resolution::Cancelled, u"Cancelled.", u"I didn't run that."},
};

IslandConfirmFlow::IslandConfirmFlow(AppState &app, QObject *parent)
    : QObject(parent), m_app(app), m_cards(*Platform::current().clock), m_status(*app.activity())
{
    m_cards.onChange = [this] { show(); };
    m_cards.onExpired = [this](const IslandConfirm &card) { applyConfirmExpiry(card); };
    m_cards.isInView = [this](const IslandConfirm &card) { return isInView(card); };
    const auto look = [this] { m_cards.look(); };
    connect(app.island(), &IslandState::surfaceChanged, this, look);
    connect(app.island(), &IslandState::showSettingsChanged, this, look);
    connect(app.companion()->hud(), &CompanionHudController::isExpandedChanged, this, look);
    const ToolApprovalGate &gate = ToolApprovalGate::shared();
    connect(&gate, &ToolApprovalGate::approvalNotNeeded, this, &IslandConfirmFlow::closeCard);
    connect(&gate, &ToolApprovalGate::revoked, this, &IslandConfirmFlow::dropCalls);
}

bool IslandConfirmFlow::isInView(const IslandConfirm &card) const
{
    const IslandState &island = *m_app.island();
    const bool isCovered = island.showSettings() && card.kind != Kind::Mail;
    return !ScreenLock::shared().isOn()
        && ((island.isExpanded() && !isCovered) || m_app.companion()->hud()->isExpanded());
}

void IslandConfirmFlow::show()
{
    const std::optional<IslandConfirm> card = m_cards.card();
    if (!card)
        m_status.end(); // first: while the card is there, a screen reader reads it and not the line
    m_app.chat()->setIslandConfirm(card);
    if (card)
        m_status.show(StatusHold::Importance::Question, u"Waits for your Yes or No"_s);
}

void IslandConfirmFlow::askAboutCall(const IslandConfirm &call)
{
    ToolApprovalGate::shared().noteCard(call.id);
    m_cards.present(call, ToolApprovalState::pendingLifetime);
}

void IslandConfirmFlow::ask(const IslandConfirm &card, std::chrono::seconds lifetime, Answered answered)
{
    m_answered[card.id] = std::move(answered);
    m_cards.present(card, lifetime);
}

void IslandConfirmFlow::dropCalls()
{
    const auto isCall = [](const IslandConfirm &card) { return card.kind == Kind::ToolCall; };
    for (const IslandConfirm &card : m_cards.removeAll(isCall))
        m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System,
                                             u"No longer asked, and not done: %1"_s.arg(card.question));
}

void IslandConfirmFlow::resolve(bool accept, const QString &source, const QString &cardID)
{
    if (accept)
        KeyFocus::shared().awaitWindow();
    decide(accept, source, cardID);
}

bool IslandConfirmFlow::refuse()
{
    const std::optional<IslandConfirm> card = m_cards.card();
    if (!card || !isInView(*card))
        return false;
    decide(false, u"escape"_s, card->id);
    return true;
}

void IslandConfirmFlow::askLessOften()
{
    using enum BrillhavenSettings::ToolApprovalPosture;
    BrillhavenSettings::toolApprovalPosture.set(Auto);
    tell(u"Tool posture → "_s + Cases::label(Auto), u"Tool approval set to %1."_s.arg(Cases::label(Auto)));
    m_cards.look();
}

std::optional<IslandConfirm> IslandConfirmFlow::cardForWords(ChatTurnOrigin origin) const
{
    const std::optional<IslandConfirm> card = m_cards.card();
    return ChatTurnOrigins::isLocal(origin) && card && card->kind != Kind::Mail && isInView(*card) ? card
                                                                                                   : std::nullopt;
}

Speech IslandConfirmFlow::meaningOf(const QString &text, ChatTurnOrigin origin) const
{
    return cardForWords(origin) ? IslandConfirmPolicy::speechDecision(text) : Speech::None;
}

void IslandConfirmFlow::makeWayFor(const QString &request, ChatTurnOrigin origin)
{
    ToolApprovalGate::shared().forgetAnswers();
    if (meaningOf(request, origin) == Speech::Instead)
        decide(false, otherRequest, m_cards.card()->id);
}

void IslandConfirmFlow::dropCallsOfTurn(ChatTurnOrigin origin, const QDateTime &begunAt)
{
    const auto isOfTurn = [&](const IslandConfirm &card) {
        const auto call = ToolApprovalGate::shared().heldCall(card.id);
        return call && call->origin == origin && call->at >= begunAt;
    };
    for (const IslandConfirm &card : m_cards.removeAll(isOfTurn))
        applyRefusal(card, stopped);
}

std::optional<TurnAnswer> IslandConfirmFlow::answerSpeech(const QString &text, bool fromVoice, ChatTurnOrigin origin)
{
    const std::optional<IslandConfirm> card = cardForWords(origin);
    if (!card)
        return std::nullopt;
    const Speech answer = meaningOf(text, origin);
    const bool isAskedLast = std::exchange(m_passedOver, card->id) != card->id;
    const bool isYes = answer == Speech::Approve && isAskedLast && card->takesYes;
    if (answer != Speech::Deny && !isYes)
        return std::nullopt;

    const Resolution resolution = decide(isYes, speechSource, card->id);
    const bool isNextAsked = resolution == Resolution::Approved && m_cards.card(); // he may have meant "yes to both"
    const QString next = isNextAsked ? u" The next question waits for your Yes, too."_s : QString();
    for (const auto &reply : replies) {
        if (reply.resolution != resolution)
            continue;
        if (fromVoice && !m_app.presence()->talkTurnBusy()) // a talk turn speaks its reply itself
            m_app.presence()->speakAnnouncement(reply.spoken.toString() + next);
        return TurnAnswer{u"• %1"_s.arg(reply.chat) + next, reply.spoken.toString() + next};
    }
    return std::nullopt;
}

Resolution IslandConfirmFlow::decide(bool accept, const QString &source, const QString &cardID)
{
    if (accept && ScreenLock::shared().isOn())
        return Resolution::None; // the card goes on waiting for the user
    const auto call = ToolApprovalGate::shared().heldCall(cardID);
    const bool needsCard = source == speechSource && call && call->requiresOnScreenCard();
    const auto decision = m_cards.decide(accept, cardID, needsCard ? MayApprove::No : MayApprove::Yes);
    if (!decision)
        return Resolution::None;
    if (const Answered answered = m_answered.take(cardID)) {
        answered(decision->outcome, source);
        return Resolution::None;
    }
    switch (decision->outcome) {
    case ApproveCardOutcome::Granted: return applyApproval(decision->card, source);
    case ApproveCardOutcome::Blocked:
        m_app.activity()->setStatusMessage(u"Tap Yes on the card for terminal commands"_s);
        return Resolution::RefusedNeedsCard;
    case ApproveCardOutcome::Cancelled: applyRefusal(decision->card, source); return Resolution::Cancelled;
    case ApproveCardOutcome::Expired: applyConfirmExpiry(decision->card); return Resolution::Expired;
    }
    return Resolution::None;
}

Resolution IslandConfirmFlow::applyApproval(const IslandConfirm &card, const QString &source)
{
    const auto line =
        ToolApprovalGate::shared().approvePendingCall(ToolApprovalGate::ApprovalSource::OnDeviceCard, card.id);
    tell(line.value_or(u"Nothing waiting to approve"_s),
         line ? u"You said Yes: %1"_s.arg(card.question) : u"Nothing was waiting."_s);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Confirm yes"_s, source + u" · "_s + card.tool);
    if (!line)
        return Resolution::NothingWaiting;
    Q_EMIT approved(card.id);
    return Resolution::Approved;
}

/// The brain has perhaps just said that it waits for a Yes, and would say so again.
void IslandConfirmFlow::tellNotDone(const QString &status, const QString &chatLine)
{
    m_app.chat()->noteOnEndedAnswer(VoiceThreadPolicy::noteOnCard.toString() + chatLine);
    tell(status, chatLine);
}

void IslandConfirmFlow::applyRefusal(const IslandConfirm &card, const QString &source)
{
    ToolApprovalGate::shared().refuse(card.id);
    const bool hasSaidNo = source != otherRequest && source != stopped;
    tellNotDone(u"Cancelled"_s, (hasSaidNo ? u"You said No: %1"_s : u"Not done: %1"_s).arg(card.question));
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Confirm no"_s, source + u" · "_s + card.tool);
    BrainInspectorLog::shared().noteSuppressed("User declined "_L1 + card.tool);
}

void IslandConfirmFlow::applyConfirmExpiry(const IslandConfirm &card)
{
    if (const Answered answered = m_answered.take(card.id))
        return answered(ApproveCardOutcome::Expired, {});
    ToolApprovalGate::shared().clearPending(card.id);
    tellNotDone(u"Confirm timed out"_s, u"No answer came, so it was not done: %1"_s.arg(card.question));
    BrainInspectorLog::shared().noteSuppressed(u"Confirm expired · "_s + card.tool);
    // Said after an answer, it would seem to be about that one.
    if (!m_app.presence()->talkTurnBusy() && m_app.presence()->isFreeToAnnounce())
        m_app.presence()->announceIfAllowed(u"Timed out — I didn't run that."_s);
}

void IslandConfirmFlow::tell(const QString &status, const QString &chatLine)
{
    m_app.activity()->setStatusMessage(status);
    m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System, chatLine);
}

#include "moc_IslandConfirmFlow.cpp"

#include "App/Chat/IslandConfirmFlow.h"

#include "Agent/Approval/IslandConfirmPolicy.h"
#include "Agent/Approval/ToolApprovalGate.h"
#include "Agent/Inspector/BrainInspectorLog.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Presence/Presence.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

using Resolution = IslandConfirmResolution;

constexpr auto speechSource = "speech"_L1;

constexpr struct
{
    Resolution resolution;
    QStringView spoken, chat;
} replies[] = {
    {Resolution::Approved, u"Approved.", u"That call can run once."},
    {Resolution::RefusedNeedsCard, u"Terminal commands need the on-screen card.",
     u"Tap Yes on the card for terminal commands."},
    {Resolution::NothingWaiting, u"Nothing was waiting.", u"No call was waiting."},
    {Resolution::Expired, u"That request timed out.", u"Timed out. I didn't run that."},
    {Resolution::Cancelled, u"Cancelled.", u"I didn't run that."},
};

IslandConfirmFlow::IslandConfirmFlow(AppState &app, QObject *parent)
    : QObject(parent), cards(*Platform::current().clock), m_app(app), m_status(*app.activity())
{
    cards.onChange = [this] {
        // While the card is there, a screen reader reads it and not the line.
        if (!cards.card())
            m_status.end();
        m_app.chat()->setIslandConfirm(cards.card());
        if (cards.card())
            m_status.show(StatusHold::Importance::Question, u"This call needs approval — Yes / No on the island"_s);
    };
    cards.onExpired = [this](const IslandConfirm &card) { applyConfirmExpiry(card); };
}

void IslandConfirmFlow::resolve(bool accept, const QString &source, const QString &cardID)
{
    decide(accept, source, cardID);
}

std::optional<TurnAnswer> IslandConfirmFlow::answerSpeech(const QString &text, bool fromVoice, ChatTurnOrigin origin)
{
    using IslandConfirmPolicy::Speech;
    const Speech answer = IslandConfirmPolicy::speechDecision(text);
    if (!isLocal(origin) || !cards.card() || answer == Speech::None)
        return std::nullopt;

    const Resolution resolution = decide(answer == Speech::Approve, speechSource, QString(cards.card()->id));
    for (const auto &reply : replies) {
        if (reply.resolution != resolution)
            continue;
        if (fromVoice && !m_app.presence()->talkTurnBusy()) // a talk turn speaks its reply itself
            m_app.presence()->speakAnnouncement(reply.spoken.toString());
        return TurnAnswer{u"• %1"_s.arg(reply.chat), reply.spoken.toString()};
    }
    return std::nullopt;
}

Resolution IslandConfirmFlow::decide(bool accept, const QString &source, const QString &cardID)
{
    if (accept && ScreenLock::shared().isOn())
        return Resolution::None; // the card goes on waiting for the user
    const auto pending = ToolApprovalGate::shared().peekPending();
    const bool needsCard = source == speechSource && pending && pending->requiresOnScreenCard();
    const auto decision = cards.decide(accept, cardID, needsCard ? MayApprove::No : MayApprove::Yes);
    if (!decision)
        return Resolution::None;
    switch (decision->outcome) {
    case ApproveCardOutcome::Granted: return applyApproval(decision->card, source);
    case ApproveCardOutcome::Blocked:
        tell(u"Terminal commands need the on-screen card"_s,
             u"Terminal commands need the on-screen card, not voice."_s);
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
    close(line.value_or(u"Nothing waiting to approve"_s), line.value_or(u"No call was waiting."_s));
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Confirm yes"_s, source + u" · "_s + card.tool);
    if (!line)
        return Resolution::NothingWaiting;
    Q_EMIT approved();
    return Resolution::Approved;
}

void IslandConfirmFlow::applyRefusal(const IslandConfirm &card, const QString &source)
{
    ToolApprovalGate::shared().clearPending(card.id);
    const QString status = "Cancelled "_L1 + card.tool;
    close(status, status + u'.');
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Confirm no"_s, source + u" · "_s + card.tool);
    BrainInspectorLog::shared().noteSuppressed("User declined "_L1 + card.tool);
}

void IslandConfirmFlow::applyConfirmExpiry(const IslandConfirm &card)
{
    ToolApprovalGate::shared().clearPending(card.id);
    close(u"Confirm timed out"_s, u"Confirm timed out — I didn't run %1."_s.arg(card.tool));
    BrainInspectorLog::shared().noteSuppressed(u"Confirm expired · "_s + card.tool);
    m_app.presence()->announceIfAllowed(u"Timed out — I didn't run that."_s);
}

void IslandConfirmFlow::close(const QString &status, const QString &chatLine)
{
    ChatState &chat = *m_app.chat();
    if (chat.chatInlinePrompt() && chat.chatInlinePrompt()->style == ChatInlinePrompt::Style::Tools)
        chat.setChatInlinePrompt({});
    tell(status, chatLine);
}

void IslandConfirmFlow::tell(const QString &status, const QString &chatLine)
{
    m_app.activity()->setStatusMessage(status);
    m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System, chatLine);
}

#include "moc_IslandConfirmFlow.cpp"

#include "App/Chat/ChatState.h"

#include "Agent/Approval/ToolApprovalGate.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Island/SettingsUIState.h"
#include "App/Presence/Presence.h"
#include "App/Turn/ChatTurns.h"
#include "Errands/Travel/TravelAssist.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Platform.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::ToolApprovalPosture;
using Role = OrchestratorChatMessage::Role;

static ChatInlinePrompt postureUpdated(ToolApprovalPosture posture)
{
    using enum ChatInlineAction::Kind;
    return {.id = "posture-"_L1 + Cases::rawValue(posture),
            .title = u"Posture updated"_s,
            .detail = Cases::label(posture),
            .actions = {{.id = u"retry"_s, .title = u"Retry last ask"_s, .kind = RetryLastUserTurn, .primary = true},
                        {u"dismiss"_s, u"Dismiss"_s, Dismiss}},
            .createdAt = Platform::current().clock->now(),
            .style = ChatInlinePrompt::Style::Tools};
}

void ChatState::handleChatInlineAction(const ChatInlineAction &action)
{
    using enum ChatInlineAction::Kind;
    switch (action.kind) {
    case GrantTools: grantTools(action.payload.toString()); break;
    case SetToolPosture: setToolPosture(action.payload.value<ToolApprovalPosture>()); break;
    case RetryLastUserTurn:
        if (!turns().retryLastUserTurn())
            m_app.activity()->setStatusMessage(u"No prior ask to retry"_s);
        break;
    case OpenSettings:
        m_app.island()->openSettings();
        SettingsUIState::shared().selectTab(u"guardrails"_s);
        setChatInlinePrompt({});
        break;
    case Dismiss:
        setChatInlinePrompt({});
        if (const std::optional<IslandConfirm> pending = islandConfirm())
            confirmFlow()->resolve(false, u"dismiss"_s, pending->id);
        break;
    case TravelPassengers:
    case TravelTime:
    case TravelTrip:
    case TravelOrigin:
    case TravelDestination: m_app.activity()->setStatusMessage(TravelAssist::applyChoice(action)); break;
    case TravelSearchNow: turns().rerunTravelSearch(); break;
    }
}

void ChatState::grantTools(const QString &callID)
{
    if (ScreenLock::shared().isOn())
        return;
    ActivityState &activity = *m_app.activity();
    dropToolApprovalCards();
    const auto line =
        ToolApprovalGate::shared().approvePendingCall(ToolApprovalGate::ApprovalSource::OnDeviceCard, callID);
    if (!line)
        return activity.setStatusMessage(u"Nothing is waiting for a one-time approval"_s);
    activity.setStatusMessage(*line);
    activity.pushActivity(ActivityKind::Lifecycle, u"Call approved"_s, line);
    appendOrchestratorChat(Role::System, *line);
    turns().resumeHeldRequest();
}

void ChatState::setToolPosture(ToolApprovalPosture posture)
{
    if (posture == ToolApprovalPosture::Off)
        return m_app.activity()->setStatusMessage(u"This card cannot turn tool approvals off"_s);
    BrillhavenSettings::toolApprovalPosture.set(posture);
    m_app.activity()->setStatusMessage(u"Tool posture → "_s + Cases::label(posture));
    appendOrchestratorChat(Role::System, u"Tool approval set to %1."_s.arg(Cases::label(posture)));
    if (posture != ToolApprovalPosture::Auto || !turns().retryLastUserTurn())
        setChatInlinePrompt(postureUpdated(posture));
}

void ChatState::dropToolApprovalCards()
{
    confirmFlow()->cards.clear();
    if (chatInlinePrompt() && chatInlinePrompt()->style == ChatInlinePrompt::Style::Tools)
        setChatInlinePrompt({});
}

constexpr qint64 confirmSeconds = 600;

IslandConfirmFlow *ChatState::confirmFlow()
{
    if (!m_confirmFlow) {
        m_confirmFlow = new IslandConfirmFlow(m_app, this);
        connect(m_confirmFlow, &IslandConfirmFlow::approved, this, [this] { turns().resumeHeldRequest(); });
    }
    return m_confirmFlow;
}

void ChatState::presentToolApprovalChips(const QString &callID, const QString &tool, const QString &reason,
                                         const QString &detail)
{
    const QDateTime now = Platform::current().clock->now();
    const IslandConfirm card{callID, tool, reason, detail, now, now.addSecs(confirmSeconds)};
    setChatInlinePrompt(ChatInlinePrompt::toolApproval(card, BrillhavenSettings::toolApprovalPosture()));
    confirmFlow()->cards.present(card);

    if (m_app.companion()->hud()->isExpanded()) // the bubble shows the card, and an opening island would close it
        m_app.island()->setIslandPane(IslandPane::Chat);
    else
        m_app.island()->open(IslandState::Opening::Question, IslandPane::Chat);

    Presence &talk = *m_app.presence();
    talk.setAvatarAnim(u"talking"_s);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Tool gate"_s,
                                   tool + ": "_L1 + reason + (detail.isEmpty() ? QString() : u" · "_s + detail));
}

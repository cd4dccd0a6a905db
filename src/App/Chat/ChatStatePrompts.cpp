#include "App/Chat/ChatState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Presence/Presence.h"
#include "App/Turn/ChatTurns.h"
#include "Errands/Travel/TravelAssist.h"
#include "Platform/Platform.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;

void ChatState::handleChatInlineAction(const ChatInlineAction &action)
{
    using enum ChatInlineAction::Kind;
    switch (action.kind) {
    case Dismiss: setChatInlinePrompt({}); break;
    case TravelPassengers:
    case TravelTime:
    case TravelTrip:
    case TravelOrigin:
    case TravelDestination: m_app.activity()->setStatusMessage(TravelAssist::applyChoice(action)); break;
    case TravelSearchNow: turns().rerunTravelSearch(); break;
    }
}

IslandConfirmFlow *ChatState::confirmFlow()
{
    if (!m_confirmFlow) {
        m_confirmFlow = new IslandConfirmFlow(m_app, this);
        connect(m_confirmFlow, &IslandConfirmFlow::approved, this,
                [this](const QString &callID) { turns().resumeHeldRequest(callID); });
    }
    return m_confirmFlow;
}

void ChatState::presentToolApprovalChips(const QString &callID, const QString &tool, const QString &reason,
                                         const QString &detail, const QString &question)
{
    using enum BrillhavenSettings::ToolApprovalPosture;
    confirmFlow()->askAboutCall({.id = callID,
                                 .question = question.isEmpty() ? u"Run %1?"_s.arg(tool) : question,
                                 .tool = tool,
                                 .reason = reason,
                                 .detail = detail,
                                 .createdAt = Platform::current().clock->now(),
                                 .isByStrictPosture = BrillhavenSettings::toolApprovalPosture() == Strict});

    if (m_app.companion()->hud()->isExpanded()) // the bubble shows the card, and an opening island would close it
        m_app.island()->setIslandPane(IslandPane::Chat);
    else
        m_app.island()->open(IslandState::Opening::Question, IslandPane::Chat);

    m_app.presence()->setAvatarAnim(u"talking"_s);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Tool gate"_s,
                                   tool + ": "_L1 + reason + (detail.isEmpty() ? QString() : u" · "_s + detail));
}

#include "App/Chat/ChatState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Presence/Presence.h"
#include "App/Turn/ChatTurns.h"
#include "Platform/Platform.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;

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

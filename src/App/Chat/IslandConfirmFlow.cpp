#include "App/Chat/IslandConfirmFlow.h"

#include "Agent/Approval/ToolApprovalGate.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

IslandConfirmFlow::IslandConfirmFlow(AppState &app, QObject *parent)
    : QObject(parent), cards(*Platform::current().clock), m_app(app)
{
    cards.onChange = [this] { m_app.chat()->setIslandConfirm(cards.card()); };
    cards.onExpired = [this](const IslandConfirm &card) { applyConfirmExpiry(card); };
}

void IslandConfirmFlow::resolve(bool accept, const QString &source, const QString &cardID)
{
    const auto decision = cards.decide(accept, cardID);
    if (!decision)
        return;
    switch (decision->outcome) {
    case ApproveCardOutcome::Granted: applyApproval(decision->card, source); break;
    case ApproveCardOutcome::Cancelled: applyRefusal(decision->card, source); break;
    case ApproveCardOutcome::Expired: applyConfirmExpiry(decision->card); break;
    }
}

void IslandConfirmFlow::applyApproval(const IslandConfirm &card, const QString &source)
{
    if (const auto line = ToolApprovalGate::shared().approvePendingCall(card.id))
        tell(*line, *line);
    else
        tell(u"Nothing waiting to approve"_s, u"No call was waiting."_s);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Confirm yes"_s, source + u" · "_s + card.tool);
}

void IslandConfirmFlow::applyRefusal(const IslandConfirm &card, const QString &source)
{
    ToolApprovalGate::shared().dropPendingCall(card.id);
    const QString status = "Cancelled "_L1 + card.tool;
    tell(status, status + u'.');
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Confirm no"_s, source + u" · "_s + card.tool);
}

void IslandConfirmFlow::applyConfirmExpiry(const IslandConfirm &card)
{
    ToolApprovalGate::shared().dropPendingCall(card.id);
    tell(u"Confirm timed out"_s, u"Confirm timed out — I didn't run %1."_s.arg(card.tool));
    m_app.talk()->announceIfAllowed(u"Timed out — I didn't run that."_s);
}

void IslandConfirmFlow::tell(const QString &status, const QString &chatLine)
{
    ChatState &chat = *m_app.chat();
    if (chat.chatInlinePrompt() && chat.chatInlinePrompt()->style == ChatInlinePrompt::Style::Tools)
        chat.setChatInlinePrompt({});
    m_app.activity()->setStatusMessage(status);
    chat.appendOrchestratorChat(OrchestratorChatMessage::Role::System, chatLine);
}

#include "moc_IslandConfirmFlow.cpp"

#include "App/Chat/ChatState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Island/IslandState.h"

using namespace Qt::StringLiterals;

void ChatState::handleChatInlineAction(const ChatInlineAction &action)
{
    using enum ChatInlineAction::Kind;
    switch (action.kind) {
    case Dismiss:
        if (const std::optional<IslandConfirm> pending = islandConfirm())
            confirmFlow()->resolve(false, u"dismiss"_s, pending->id);
        break;
    case OpenSettings: m_app.island()->openSettings(); break;
    case GrantTools: m_app.activity()->setStatusMessage(u"Nothing is waiting for a one-time approval"_s); break;
    case RetryLastUserTurn: m_app.activity()->setStatusMessage(u"No prior ask to retry"_s); return;
    default: m_app.activity()->setStatusMessage(u"This can’t be done from the chat yet."_s); return;
    }
    setChatInlinePrompt(std::nullopt);
}

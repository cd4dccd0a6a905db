#include "App/Chat/ChatState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Turn/ChatTurns.h"

void ChatState::openChatComposer()
{
    setShowChatComposer(true);
    m_app.island()->open(IslandState::Opening::Result, IslandPane::Chat);
}

void ChatState::closeChatComposer()
{
    setShowChatComposer(false);
    if (chatInputDraft().trimmed().isEmpty())
        takeScreenshots(); // put away without a note, they must not go along with a later question
}

void ChatState::clearChatInputDraft()
{
    setChatInputDraft({});
    setChatInputEpoch(chatInputEpoch() + 1);
}

bool ChatState::cancelQuestion()
{
    const bool isElsewhere =
        m_open && (m_open->origin == ChatTurnOrigin::Remote || m_open->origin == ChatTurnOrigin::Injected);
    if (!turns().isRunning() || isElsewhere)
        return false;
    turns().cancel();
    m_app.activity()->setStatusMessage(QStringLiteral("Cancelled"));
    return true;
}

void ChatState::sendOrchestratorChat()
{
    const QString typed = chatInputDraft().trimmed();
    const QString question = typed.isEmpty() ? screenshotNote() : typed;
    if (isChatBusy() || question.isEmpty())
        return;
    clearChatInputDraft();
    turns().runOrchestratorChatTurn(
        {.turn = {.userText = question, .origin = ChatTurnOrigin::LocalTyping}, .attachImagePaths = takeScreenshots()});
}

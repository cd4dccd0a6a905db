#include "App/Chat/ChatState.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Turn/ChatTurns.h"

void ChatState::openChatComposer()
{
    setShowChatComposer(true);
    m_app.island()->setIslandPane(IslandPane::Chat);
    m_app.island()->expandIslandIfAllowed(IslandState::Pin::Yes);
}

void ChatState::closeChatComposer()
{
    setShowChatComposer(false);
    setChatComposerFieldFocused(false);
    clearChatInputDraft();
}

void ChatState::clearChatInputDraft()
{
    setChatInputDraft({});
    setChatInputEpoch(chatInputEpoch() + 1);
}

void ChatState::sendOrchestratorChat()
{
    const QString question = chatInputDraft().trimmed();
    if (isChatBusy() || question.isEmpty())
        return;
    clearChatInputDraft();
    turns().runOrchestratorChatTurn(
        {.turn = {.userText = question, .origin = ChatTurnOrigin::LocalTyping}, .attachImagePaths = takeScreenshots()});
}

#include "App/Chat/ChatState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Talk/TalkCancelHint.h"
#include "App/Talk/TalkState.h"
#include "Platform/Platform.h"
#include "Voice/SpeechSanitizer.h"

using namespace Qt::StringLiterals;
using Role = OrchestratorChatMessage::Role;

qsizetype ChatState::streamingLineIndex() const
{
    const auto line = std::find_if(m_orchestratorChat.cbegin(), m_orchestratorChat.cend(),
                                   [this](const auto &line) { return line.id == m_streamingAssistantId; });
    return line == m_orchestratorChat.cend() ? -1 : line - m_orchestratorChat.cbegin();
}

void ChatState::rewriteAssistantLine(qsizetype index, const QString &text)
{
    QList<OrchestratorChatMessage> lines = m_orchestratorChat;
    lines[index].text = text;
    lines[index].at = Platform::current().clock->now();
    lines[index].imagePaths.clear();
    publishChat(lines);
    m_app.talk()->setReplyText(text);
}

QUuid ChatState::beginStreamingAssistant(ChatTurnOrigin origin)
{
    QList<OrchestratorChatMessage> lines = m_orchestratorChat;
    const qsizetype open = streamingLineIndex();
    OrchestratorChatMessage line = open >= 0
        ? lines.takeAt(open)
        : OrchestratorChatMessage{.role = Role::Assistant, .at = Platform::current().clock->now(), .origin = origin};
    if (line.text.isEmpty())
        line.text = OrchestratorChatMessage::placeholder.toString();
    m_streamingAssistantId = line.id;
    publishChat(lines << line);
    return line.id;
}

void ChatState::appendStreamingAssistantDelta(const QString &piece)
{
    if (piece.isEmpty())
        return;
    if (!m_streamingAssistantId)
        beginStreamingAssistant(ChatTurnOrigin::Unknown);
    const qsizetype open = streamingLineIndex();
    if (open < 0)
        return;
    const QString &text = m_orchestratorChat.at(open).text;
    rewriteAssistantLine(open, text == OrchestratorChatMessage::placeholder ? piece : text + piece);
    if (ActivityState &activity = *m_app.activity(); activity.statusMessage() != talkCancelHint)
        activity.setStatusMessage(u"Vessa…"_s);
}

void ChatState::finalizeStreamingAssistant(const QString &reply, ChatTurnOrigin origin)
{
    finalizeStreamingAssistantAsShown(SpeechSanitizer::sanitizeForChat(reply).trimmed(), origin);
}

void ChatState::finalizeStreamingAssistantAsShown(const QString &display, ChatTurnOrigin origin)
{
    const qsizetype open = streamingLineIndex();
    m_streamingAssistantId.reset();
    QList<OrchestratorChatMessage> lines = m_orchestratorChat;
    if (display.isEmpty()) {
        if (open >= 0 && lines.takeAt(open).text == OrchestratorChatMessage::placeholder)
            publishChat(lines);
    } else if (open >= 0) {
        rewriteAssistantLine(open, display);
    } else {
        if (lines.isEmpty() || lines.constLast().role != Role::Assistant || lines.constLast().text != display)
            appendOrchestratorChat(Role::Assistant, display, {}, origin);
        m_app.talk()->setReplyText(display);
    }
}

/*
 * Compares two lines of a conversation by content, with the cheap flags tested before the text.
 */
#include "Sessions/SessionChatMessage.h"

bool SessionChatMessage::operator==(const SessionChatMessage &other) const
{
    return isUser == other.isUser && pendingBlockingTool == other.pendingBlockingTool
        && isQuestionAside == other.isQuestionAside && isFailure == other.isFailure && id.isNull() == other.id.isNull()
        && text == other.text;
}

#include "moc_SessionChatMessage.cpp"

/*
 * Asks the shared key focus whether the user is typing into `composerField`.
 */
#include "App/Presence/Conversation.h"

#include "Platform/KeyFocus.h"

using namespace Qt::StringLiterals;

bool Conversation::chatComposerFieldFocused()
{
    return KeyFocus::shared().isTypingInto("composerField"_L1);
}

#include "moc_Conversation.cpp"

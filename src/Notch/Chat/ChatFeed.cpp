#include "Notch/Chat/ChatFeed.h"

#include "App/Activity/ActivityState.h"
#include "Notch/AppForQml.h"
#include "Voice/TalkConfirmUXPolicy.h"

ChatFeed::ChatFeed()
{
    const ChatState *chat = AppForQml::state->chat();
    connect(chat, &ChatState::orchestratorChatChanged, this, &ChatFeed::follow);
    connect(chat, &ChatState::isChatBusyChanged, this, &ChatFeed::follow);
    connect(dictation(), &DictationController::isAwaitingApprovalChanged, this, &ChatFeed::follow);
    connect(AppForQml::state->activity(), &ActivityState::statusMessageChanged, this, &ChatFeed::statusHintChanged);
    follow();
}

QString ChatFeed::statusHint()
{
    const QString &status = AppForQml::state->activity()->statusMessage();
    return TalkConfirmUXPolicy::isForbiddenTalkConfirmChrome(status) ? QString() : status;
}

QVariant ChatFeed::comingReply()
{
    return QVariant::fromValue(OrchestratorChatMessage{.role = OrchestratorChatMessage::Role::Assistant});
}

void ChatFeed::follow()
{
    const ChatState *chat = AppForQml::state->chat();
    const ChatFeedPolicy::Marks marks =
        ChatFeedPolicy::marks(chat->orchestratorChat(),
                              {.isBusy = chat->isChatBusy(), .isAwaitingApproval = dictation()->isAwaitingApproval()});
    if (std::exchange(m_marks, marks) != marks)
        Q_EMIT marksChanged();
}

#include "moc_ChatFeed.cpp"

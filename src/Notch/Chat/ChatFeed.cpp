/*
 * Reduces the chat, its busy state and a dictation waiting for approval to the few marks that QML
 * shows. A change to one of these runs `follow`, which works out the marks afresh and sends
 * `marksChanged` only if they differ. The status hint takes a separate path: its signal is passed
 * on, and `statusHint` reads the text when asked.
 */
#include "Notch/Chat/ChatFeed.h"

#include "App/Activity/ActivityState.h"
#include "Notch/AppForQml.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Platform.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/SpeechSanitizer.h"
#include "Voice/TalkConfirmUXPolicy.h"

#include <QGuiApplication>
#include <QInputMethod>

using namespace Qt::StringLiterals;

ChatFeed::ChatFeed()
{
    const ChatState *chat = AppForQml::state->chat();
    connect(chat, &ChatState::orchestratorChatChanged, this, &ChatFeed::follow);
    connect(chat, &ChatState::isChatBusyChanged, this, &ChatFeed::follow);
    connect(dictation(), &DictationController::isAwaitingApprovalChanged, this, &ChatFeed::follow);
    connect(AppForQml::state->activity(), &ActivityState::statusMessageChanged, this, &ChatFeed::statusHintChanged);
    connect(Platform::current().keys.get(), &Keys::keyEvent, this, [this](const KeyEvent &event) {
        // Shift may be held, so that capitals count but shortcuts don't. A window must have the
        // focus while the object in it takes no text input, as a field would get the letter
        // itself.
        const bool isLetter = event.kind == KeyEvent::Kind::KeyDown && Key::isCharacter(event.keyCode)
            && !(event.flags & Modifier::all & ~Modifier::shift);
        if (isLetter && QGuiApplication::focusWindow() && !QInputMethod::queryFocusObject(Qt::ImEnabled, {}).toBool())
            Q_EMIT letterComes();
    });
    // Fills the marks from the chat as it is already; the signals report only later changes.
    follow();
}

QString ChatFeed::statusHint()
{
    const QString &status = AppForQml::state->activity()->statusMessage();
    const bool isOfCard = AppForQml::state->chat()->islandConfirm().has_value(); // which another question waits on
    return isOfCard || TalkConfirmUXPolicy::isForbiddenTalkConfirmChrome(status) ? QString() : status;
}

QVariant ChatFeed::comingReply()
{
    return QVariant::fromValue(OrchestratorChatMessage{.role = OrchestratorChatMessage::Role::Assistant});
}

QString ChatFeed::spoken(const OrchestratorChatMessage &message)
{
    using enum OrchestratorChatMessage::Role;
    const QString speaker = message.role == User ? u"You"_s
        : message.role == Assistant              ? VessaPersonality::currentName()
                                                 : u"System"_s;
    return speaker + ": "_L1 + SpeechSanitizer::stripMarkdownNoise(message.answer().shown());
}

void ChatFeed::follow()
{
    const ChatState *chat = AppForQml::state->chat();
    const ChatFeedPolicy::Marks marks =
        ChatFeedPolicy::marks(chat->orchestratorChat(),
                              {.isBusy = chat->isChatBusy(), .isAwaitingApproval = dictation()->isAwaitingApproval()});
    // `exchange` stores the new marks and gives back the old ones to compare.
    if (std::exchange(m_marks, marks) != marks)
        Q_EMIT marksChanged();
}

#include "moc_ChatFeed.cpp"

#pragma once

#include "Dictation/DictationController.h"
#include "Island/Chat/ChatFeedPolicy.h"
#include "Island/Chat/ChatSection.h"
#include "Notch/RecordsForQml.h"

RECORD_FOR_QML(ChatSection, chatSection)

struct DictationControllerForQml
{
    Q_GADGET
    QML_FOREIGN(DictationController)
    QML_NAMED_ELEMENT(DictationController)
    QML_UNCREATABLE("")
};

/// What `ChatFeedPolicy` finds in the present chat.
class ChatFeed : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString lastUserId READ lastUserId NOTIFY marksChanged)
    Q_PROPERTY(QString streamingId READ streamingId NOTIFY marksChanged)
    Q_PROPERTY(bool showsThinkingBubble READ showsThinkingBubble NOTIFY marksChanged)
    Q_PROPERTY(QString statusHint READ statusHint NOTIFY statusHintChanged)
    Q_PROPERTY(QVariant comingReply READ comingReply CONSTANT)
    Q_PROPERTY(DictationController *dictation READ dictation CONSTANT)

public:
    ChatFeed();

    QString lastUserId() const { return m_marks.lastUserId; }
    QString streamingId() const { return m_marks.streamingId; }
    bool showsThinkingBubble() const { return m_marks.showsThinkingBubble; }
    static QString statusHint();
    /// The message of the thinking bubble.
    static QVariant comingReply();
    static DictationController *dictation() { return &DictationController::shared(); }

    Q_INVOKABLE static bool isBlank(const OrchestratorChatMessage &message)
    {
        return ChatFeedPolicy::isChatEllipsisOnly(message.text);
    }
    /// Whether the message is shown with its markdown, as replies and the system's reports are.
    Q_INVOKABLE static bool isFormatted(const OrchestratorChatMessage &message)
    {
        return message.role == OrchestratorChatMessage::Role::Assistant
            || (message.role == OrchestratorChatMessage::Role::System && message.text.contains(QLatin1String("**")));
    }
    /// The speaker's name, and the words without their markdown.
    Q_INVOKABLE static QString spoken(const OrchestratorChatMessage &message);
    Q_INVOKABLE static bool rotatesPhrases(const QString &hint) { return ChatFeedPolicy::rotatesPhrases(hint); }
    Q_INVOKABLE static QString thinkingText(const QString &hint, int phraseIndex)
    {
        return ChatFeedPolicy::thinkingText(hint, phraseIndex);
    }

Q_SIGNALS:
    /// Letters were typed while no field had the focus, as after copying from a message. They belong into the message
    /// field.
    void writtenOn(const QString &letters);
    void pastedOn(); ///< something was pasted while no field had the focus
    /// A letter was typed while no field has the focus, and is about to arrive.
    void letterComes();
    void marksChanged();
    void statusHintChanged();

private:
    void follow();

    ChatFeedPolicy::Marks m_marks;
};

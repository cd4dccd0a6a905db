#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/Brains/Transports/ThoughtFilter.h"

#include <optional>

/// A reply while it arrives.
class ReplyDraft
{
public:
    /// `request` must outlive the draft.
    ReplyDraft(const ChatCompletionsClient::Request &request, bool beginsInThoughts)
        : m_request(request), m_thoughts(beginsInThoughts)
    {
    }

    /// Also hands the piece to the request's callbacks, unless it is a thought.
    void addText(const QString &piece);
    /// Kept, but shown to nobody.
    void addThought(const QString &piece);
    /// `slot` is the stream's own number for a call. A new `id`, or a name behind a call that is complete, begins
    /// another call in the same slot.
    void addToCall(int slot, const QString &id, const QString &name, const QString &arguments,
                   const QJsonObject &extra = {});
    void complete();
    /// The reply has met its limit of tokens.
    void cutOff() { m_isCutOff = true; }
    /// The provider's filter has ended the reply.
    void decline();
    void fail(const QJsonValue &error) { m_error = error; }

    bool hasText() const { return !m_text.isEmpty(); }
    bool beganInThoughts() const { return m_thoughts.hasUnmarkedBeginning(); }
    bool isComplete() const { return m_isComplete; }
    const std::optional<QJsonValue> &error() const { return m_error; }
    ChatCompletionsClient::Response response() const;

private:
    void say(const QString &piece);

    const ChatCompletionsClient::Request &m_request;
    ThoughtFilter m_thoughts;
    QString m_text;
    QString m_apart; ///< thoughts that the service sent apart from the text
    qsizetype m_textSize = 0; ///< also counts the thoughts in the text
    QList<ChatCompletionsClient::ToolCall> m_calls;
    QHash<int, qsizetype> m_callBySlot;
    qsizetype m_callsSize = 0;
    bool m_isComplete = false;
    bool m_isCutOff = false;
    std::optional<QJsonValue> m_error;
};

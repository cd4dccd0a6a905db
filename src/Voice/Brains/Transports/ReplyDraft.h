#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

#include <optional>

/// A reply while it arrives.
class ReplyDraft
{
public:
    /// `request` must outlive the draft.
    explicit ReplyDraft(const ChatCompletionsClient::Request &request) : m_request(request) {}

    /// Also hands the piece to whoever asked.
    void addText(const QString &piece);
    /// `slot` is the stream's own number for a call. A name with a new `id` begins another call in it.
    void addToCall(int slot, const QString &id, const QString &name, const QString &arguments);
    void complete() { m_isComplete = true; }
    /// The provider's filter has ended the reply. What came before counts.
    void decline();
    void fail(const QJsonValue &error) { m_error = error; }

    bool hasText() const { return !m_text.isEmpty(); }
    bool isComplete() const { return m_isComplete; }
    const std::optional<QJsonValue> &error() const { return m_error; }
    ChatCompletionsClient::Response response() const;

private:
    const ChatCompletionsClient::Request &m_request;
    QString m_text;
    QList<ChatCompletionsClient::ToolCall> m_calls;
    QHash<int, qsizetype> m_callBySlot;
    qsizetype m_callsSize = 0;
    bool m_isComplete = false;
    std::optional<QJsonValue> m_error;
};

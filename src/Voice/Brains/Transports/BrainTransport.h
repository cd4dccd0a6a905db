#pragma once

#include "Voice/Brains/Transports/ReplyDraft.h"

/// One provider's way to ask and to answer.
struct BrainTransport
{
    QStringView path;
    QJsonObject (*body)(const BrainConfig &brain, const ChatCompletionsClient::Request &request);
    /// Takes in one event of the stream, and skips unknown ones.
    void (*read)(const QJsonValue &event, ReplyDraft &reply);
};

extern const BrainTransport chatCompletionsTransport;
extern const BrainTransport responsesTransport;
extern const BrainTransport anthropicMessagesTransport;

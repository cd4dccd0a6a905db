/*
 * Translates a request into the body of Anthropic's Messages API, and its stream of events into
 * calls on a ReplyDraft. Messages become typed blocks, neighbours of the same role are merged, and
 * then marks for the cache are set. The marks come last because they are placed by a message's
 * index, which merging decides. The constant at the end bundles path, body builder and event
 * reader.
 */
#include "Voice/Brains/Transports/BrainTransport.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

static QJsonObject textBlock(const QString &text)
{
    return {{"type"_L1, "text"_L1}, {"text"_L1, text}};
}

// A tool's result becomes a single block that names its call; other messages give images, then
// text, then calls. The array is empty when a message has none of these, and append() then adds
// nothing for it.
static QJsonArray blocksOf(const BrainMessage &message)
{
    if (message.role == BrainMessage::Role::Tool) {
        return {QJsonObject{
            {"type"_L1, "tool_result"_L1}, {"tool_use_id"_L1, message.callID}, {"content"_L1, message.text}}};
    }
    QJsonArray blocks;
    for (const BrainImage &image : message.images) { // before the words about them, as the provider advises
        const QJsonObject source{{"type"_L1, "base64"_L1},
                                 {"media_type"_L1, QString::fromLatin1(image.mediaType)},
                                 {"data"_L1, QString::fromLatin1(image.base64)}};
        blocks << QJsonObject{{"type"_L1, "image"_L1}, {"source"_L1, source}};
    }
    if (!message.text.trimmed().isEmpty()) // a blank block is refused
        blocks << textBlock(message.text);
    for (const BrainToolCall &call : message.calls) {
        blocks << QJsonObject{
            {"type"_L1, "tool_use"_L1}, {"id"_L1, call.id}, {"name"_L1, call.name}, {"input"_L1, call.arguments}};
    }
    return blocks;
}

/// User and assistant must alternate, so the results of several tools share one message.
static void append(QJsonArray &messages, QLatin1StringView role, const QJsonArray &blocks)
{
    QJsonArray content;
    // Takes the last message out if it has the same role, and puts it back below with the new
    // blocks behind its own. Two tool results in a row thus end as one user message with two
    // blocks.
    if (!messages.isEmpty() && messages.last()["role"_L1] == role)
        content = messages.takeAt(messages.size() - 1)["content"_L1].toArray();
    for (const QJsonValue block : blocks)
        content << block;
    if (!content.isEmpty())
        messages << QJsonObject{{"role"_L1, role}, {"content"_L1, content}};
}

static QJsonArray toolsOf(const QJsonArray &tools)
{
    QJsonArray converted;
    for (const QJsonValue tool : tools) {
        const QJsonValue function = tool["function"_L1];
        // Moves a tool from the nested form of chat completions to the flat one used here. Without
        // parameters it still gets a schema, that of a bare object.
        converted << QJsonObject{{"name"_L1, function["name"_L1]},
                                 {"description"_L1, function["description"_L1].toString()},
                                 {"input_schema"_L1, function["parameters"_L1].toObject({{"type"_L1, "object"_L1}})}};
    }
    return converted;
}

/// The service keeps what it has read up to a mark for the next minutes, at a tenth of the price.
static void markForCache(QJsonArray &blocks)
{
    if (blocks.isEmpty())
        return;
    // toObject() gives a copy, so the changed block has to be written back.
    QJsonObject last = blocks.last().toObject();
    last["cache_control"_L1] = QJsonObject{{"type"_L1, "ephemeral"_L1}};
    blocks[blocks.size() - 1] = last;
}

static void markForCache(QJsonArray &messages, qsizetype index)
{
    if (index < 0)
        return;
    QJsonObject message = messages[index].toObject();
    QJsonArray blocks = message["content"_L1].toArray();
    markForCache(blocks);
    message["content"_L1] = blocks;
    messages[index] = message;
}

/// The index of the user's last question. Tool results have the role "user" too.
static qsizetype questionIn(const QJsonArray &messages)
{
    // Looks only at the first block, so a user message that starts with a tool's result is passed
    // over even if merged text follows it.
    for (qsizetype index = messages.size() - 1; index >= 0; --index) {
        const QJsonObject message = messages[index].toObject();
        if (message["role"_L1] == "user"_L1 && message["content"_L1][0]["type"_L1] != "tool_result"_L1)
            return index;
    }
    return 0;
}

/// Sends no temperature, and never ends with the assistant's words: newer models refuse both.
static QJsonObject body(const BrainConfig &brain, const ChatCompletionsClient::Request &request)
{
    QJsonArray system;
    QJsonArray messages;
    for (const BrainMessage &message : request.messages) {
        if (message.role == BrainMessage::Role::System)
            system << textBlock(message.text);
        else
            append(messages, message.role == BrainMessage::Role::Assistant ? "assistant"_L1 : "user"_L1,
                   blocksOf(message));
    }
    // This also covers an empty conversation, so from here on there is at least one message and
    // the last index is valid.
    if (messages.isEmpty() || messages.last()["role"_L1] == "assistant"_L1)
        append(messages, "user"_L1, {textBlock(u"Continue."_s)});

    markForCache(system); // the mark includes the tools, which stand before it
    // In question, answer, question, tool call, tool result, the last question is at 2, so the
    // marks fall on 1 and, with tools, on 4. If the question comes first, the index is -1 and
    // nothing is marked.
    markForCache(messages, questionIn(messages) - 1);
    if (!request.tools.isEmpty())
        markForCache(messages, messages.size() - 1); // so that the next round of tools finds this one in the cache

    QJsonObject body{{"model"_L1, brain.model},
                     {"max_tokens"_L1, request.maxTokens + request.roomToThink},
                     {"messages"_L1, messages},
                     {"stream"_L1, true}};
    if (!system.isEmpty())
        body["system"_L1] = system;
    if (!request.tools.isEmpty())
        body["tools"_L1] = toolsOf(request.tools);
    return body;
}

// A missing key gives an undefined value that equals none of these strings, so an event falls
// through to the branch that fits it. A call arrives in parts: content_block brings id and name,
// and later deltas add pieces of its arguments under the same index.
static void readEvent(const QJsonValue &event, ReplyDraft &reply)
{
    const QString type = event["type"_L1].toString();
    const int slot = event["index"_L1].toInt();
    const QJsonValue block = event["content_block"_L1];
    const QJsonValue delta = event["delta"_L1];
    if (delta["type"_L1] == "text_delta"_L1)
        reply.addText(delta["text"_L1].toString());
    else if (delta["type"_L1] == "input_json_delta"_L1)
        reply.addToCall(slot, {}, {}, delta["partial_json"_L1].toString());
    else if (block["type"_L1] == "tool_use"_L1)
        reply.addToCall(slot, block["id"_L1].toString(), block["name"_L1].toString(), {});
    else if (delta["stop_reason"_L1] == "refusal"_L1)
        reply.decline();
    else if (Text::isAmong(delta["stop_reason"_L1].toString(), {u"max_tokens", u"model_context_window_exceeded"}))
        reply.cutOff();
    else if (type == "message_stop"_L1)
        reply.complete();
    else if (type == "error"_L1)
        reply.fail(event["error"_L1]);
}

const BrainTransport anthropicMessagesTransport{u"/messages", body, readEvent};

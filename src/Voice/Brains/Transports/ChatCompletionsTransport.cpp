/*
 * Speaks the chat completions format, which many services and local servers share with small
 * differences. The config's manners tell the body builder which of these apply, such as the order
 * of messages, streaming, the name of the limit and temperature. The reader takes streamed pieces
 * as well as a whole answer, so a brain that doesn't stream goes the same way.
 */
#include "Voice/Brains/Transports/BrainTransport.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"

using namespace Qt::StringLiterals;

static QJsonValue contentOf(const BrainMessage &message)
{
    // Without images the content is a plain string, or null for a message that has only calls;
    // with images it becomes a list of parts.
    if (message.images.isEmpty())
        return message.text.isEmpty() && !message.calls.isEmpty() ? QJsonValue() : message.text;
    QJsonArray parts{QJsonObject{{"type"_L1, "text"_L1}, {"text"_L1, message.text}}};
    for (const BrainImage &image : message.images) {
        parts << QJsonObject{{"type"_L1, "image_url"_L1}, {"image_url"_L1, QJsonObject{{"url"_L1, image.dataURL()}}}};
    }
    return parts;
}

static QJsonObject written(const BrainMessage &message, const BrainManners &manners)
{
    // Indexed by the number of the role, so the order must be that of BrainMessage::Role.
    static constexpr QLatin1StringView roles[] = {"system"_L1, "user"_L1, "assistant"_L1, "tool"_L1};
    QJsonObject written{{"role"_L1, roles[int(message.role)]}, {"content"_L1, contentOf(message)}};
    if (message.role == BrainMessage::Role::Tool)
        written["tool_call_id"_L1] = message.callID;
    QJsonArray calls;
    for (const BrainToolCall &call : message.calls) {
        const QJsonObject function{{"name"_L1, call.name}, {"arguments"_L1, call.repeatableArguments()}};
        QJsonObject entry{{"id"_L1, call.id}, {"type"_L1, "function"_L1}, {"function"_L1, function}};
        if (!call.extra.isEmpty())
            entry["extra_content"_L1] = call.extra;
        calls << entry;
    }
    if (!calls.isEmpty())
        written["tool_calls"_L1] = calls;
    if (!message.thoughts.isEmpty() && manners.takesThoughts)
        written["reasoning_content"_L1] = message.thoughts;
    return written;
}

/// For models whose template knows only question and answer by turns.
static QList<BrainMessage> byTurns(const QList<BrainMessage> &messages)
{
    using Role = BrainMessage::Role;
    QList<BrainMessage> turns;
    for (BrainMessage message : messages) {
        if (message.role == Role::System)
            message.role = Role::User;
        // A tool's result stays on its own, and nothing is joined to a message with calls, since
        // the results must come right behind it. System A and user B, both user by now, become one
        // turn: A, a blank line, B.
        const bool isSameTurn = !turns.isEmpty() && message.role != Role::Tool && turns.last().role == message.role
            && turns.last().calls.isEmpty();
        if (!isSameTurn) {
            turns << message;
            continue;
        }
        turns.last().text += "\n\n"_L1 + message.text;
        turns.last().images += message.images;
        // Overwrites nothing, because a turn is only extended while it has no calls.
        turns.last().calls = message.calls;
    }
    return turns;
}

static QJsonObject body(const BrainConfig &brain, const ChatCompletionsClient::Request &request)
{
    QJsonArray messages;
    for (const BrainMessage &message : brain.manners.takesAnyOrder ? request.messages : byTurns(request.messages))
        messages << written(message, brain.manners);
    QJsonObject body{{"model"_L1, brain.model}, {"messages"_L1, messages}, {"stream"_L1, brain.manners.streams}};
    if (!request.tools.isEmpty())
        body["tools"_L1] = request.tools;

    // OpenAI's reasoning models refuse both a temperature and the older name of the limit.
    static const Expression reasoning(uR"((?i)^(o\d|gpt-[5-9]))");
    // The pattern fits o3 and gpt-5.6-sol, but not gpt-4o. Models of other providers count as
    // ordinary even if they are named alike.
    const bool isReasoning = brain.provider == LLMProvider::OpenAI && brain.model.contains(reasoning);
    const bool takesOldLimit = !isReasoning && brain.manners.takesOldLimit;
    body[takesOldLimit ? "max_tokens"_L1 : "max_completion_tokens"_L1] = request.maxTokens + request.roomToThink;
    if (isReasoning && brain.manners.takesEffort)
        body["reasoning_effort"_L1] = "low"_L1;
    if (!isReasoning && brain.manners.takesTemperature)
        body["temperature"_L1] = request.temperature;
    return body;
}

static void readCalls(const QJsonArray &calls, ReplyDraft &reply)
{
    // The place in the list stands in for a missing index, so two calls in one event get slots 0
    // and 1 and aren't joined.
    for (int place = 0; place < calls.size(); ++place) {
        const QJsonValue call = calls[place];
        const QJsonValue function = call["function"_L1];
        const QJsonValue arguments = function["arguments"_L1];
        // Some servers leave out the index, or send the arguments as an object.
        reply.addToCall(call["index"_L1].toInt(place), call["id"_L1].toString(), function["name"_L1].toString(),
                        arguments.isObject() ? QString::fromUtf8(Json::text(arguments)) : arguments.toString(),
                        call["extra_content"_L1].toObject());
    }
}

/// Some services send the text in parts; those that are thoughts have no "text".
static QString textIn(const QJsonValue &content)
{
    // An array gives an empty string here and a string an empty array below, so only one of the
    // two adds text.
    QString text = content.toString();
    for (const QJsonValue part : content.toArray())
        text += part["text"_L1].toString();
    return text;
}

static void readEvent(const QJsonValue &event, ReplyDraft &reply)
{
    // An error of null counts as none, so that the event is still read.
    if (const QJsonValue error = event["error"_L1]; error.isObject() || error.isString())
        return reply.fail(error);
    if (event["object"_L1] == "error"_L1)
        return reply.fail(event);

    const QJsonValue choice = event["choices"_L1][0];
    // An unstreamed answer has a message in place of a delta. It is the entire answer, so it
    // completes the reply even without a finish reason.
    const bool isWhole = !choice["delta"_L1].isObject() && choice["message"_L1].isObject();
    const QJsonValue message = choice[isWhole ? "message"_L1 : "delta"_L1];
    reply.addText(textIn(message["content"_L1]) + message["refusal"_L1].toString());
    reply.addThought(message["reasoning_content"_L1].toString());
    readCalls(message["tool_calls"_L1].toArray(), reply);
    const QString finishReason = choice["finish_reason"_L1].toString();
    if (finishReason == "content_filter"_L1)
        reply.decline();
    else if (finishReason == "length"_L1)
        reply.cutOff();
    // Has to come after cutOff(): complete() releases the held text, and for unfinished thoughts
    // it depends on whether the reply was cut off.
    if (isWhole || !finishReason.isEmpty())
        reply.complete();
}

const BrainTransport chatCompletionsTransport{u"/chat/completions", body, readEvent};

/*
 * Translates a request into the body of OpenAI's Responses API, and its events into calls on a
 * ReplyDraft. System messages leave the conversation and are joined as instructions, while the
 * others are spread over a flat list of input items. The reader adds text piece by piece, but
 * takes a tool call only once it is finished.
 */
#include "Voice/Brains/Transports/BrainTransport.h"

using namespace Qt::StringLiterals;

static void addItems(const BrainMessage &message, QJsonArray &input)
{
    if (message.role == BrainMessage::Role::Tool) {
        input << QJsonObject{
            {"type"_L1, "function_call_output"_L1}, {"call_id"_L1, message.callID}, {"output"_L1, message.text}};
        return;
    }
    // The type of a text depends on who spoke: the assistant's earlier words are output, the rest
    // is input.
    const bool isAnswer = message.role == BrainMessage::Role::Assistant;
    QJsonArray parts;
    if (!message.text.isEmpty())
        parts << QJsonObject{{"type"_L1, isAnswer ? "output_text"_L1 : "input_text"_L1}, {"text"_L1, message.text}};
    for (const BrainImage &image : message.images)
        parts << QJsonObject{{"type"_L1, "input_image"_L1}, {"image_url"_L1, image.dataURL()}};
    // A message with only calls adds no message item, just the calls below.
    if (!parts.isEmpty()) {
        input << QJsonObject{
            {"type"_L1, "message"_L1}, {"role"_L1, isAnswer ? "assistant"_L1 : "user"_L1}, {"content"_L1, parts}};
    }
    for (const BrainToolCall &call : message.calls) {
        input << QJsonObject{{"type"_L1, "function_call"_L1},
                             {"call_id"_L1, call.id},
                             {"name"_L1, call.name},
                             {"arguments"_L1, call.repeatableArguments()}};
    }
}

static QJsonArray flatTools(const QJsonArray &tools)
{
    QJsonArray flat;
    for (const QJsonValue tool : tools) {
        // Lifts the fields of the nested function object, such as its name, to the level of the
        // type.
        QJsonObject function = tool["function"_L1].toObject();
        function["type"_L1] = "function"_L1;
        function["strict"_L1] = false; // else every optional argument becomes a required one
        flat << function;
    }
    return flat;
}

/// Has no temperature and no limit of tokens, which the subscription refuses, and always instructions, which it wants.
static QJsonObject body(const BrainConfig &brain, const ChatCompletionsClient::Request &request)
{
    // Collected from anywhere in the conversation: their order stays, but their place among the
    // other messages is lost.
    QStringList instructions;
    QJsonArray input;
    for (const BrainMessage &message : request.messages) {
        if (message.role == BrainMessage::Role::System)
            instructions << message.text;
        else
            addItems(message, input);
    }
    QJsonObject body{
        {"model"_L1, brain.model},
        {"instructions"_L1, instructions.isEmpty() ? u"You are a helpful assistant."_s : instructions.join("\n\n"_L1)},
        {"input"_L1, input},
        {"store"_L1, false},
        {"stream"_L1, true},
        {"include"_L1, QJsonArray{"reasoning.encrypted_content"_L1}}};
    if (brain.manners.takesEffort)
        body["reasoning"_L1] = QJsonObject{{"effort"_L1, "low"_L1}};
    if (!request.tools.isEmpty())
        body["tools"_L1] = flatTools(request.tools);
    return body;
}

static void readEvent(const QJsonValue &event, ReplyDraft &reply)
{
    const QString type = event["type"_L1].toString();
    // The words of a refusal are shown like those of an answer.
    if (type == "response.output_text.delta"_L1 || type == "response.refusal.delta"_L1) {
        reply.addText(event["delta"_L1].toString());
    } else if (type == "response.output_item.added"_L1 && event["item"_L1]["type"_L1] == "message"_L1
               && reply.hasText()) {
        reply.addText(u"\n\n"_s); // one answer may come in several messages
    } else if (const QJsonValue item = event["item"_L1];
               type == "response.output_item.done"_L1 && item["type"_L1] == "function_call"_L1) {
        // The arguments come whole with this event, so one addToCall() is enough, and the output
        // index gives each call its own slot.
        reply.addToCall(event["output_index"_L1].toInt(), item["call_id"_L1].toString(), item["name"_L1].toString(),
                        item["arguments"_L1].toString());
    } else if (type == "response.completed"_L1 || type == "response.incomplete"_L1) {
        // Empty unless the response is incomplete. The reason is handled before complete(), which
        // treats unfinished thoughts differently once the reply is cut off.
        const QString reason = event["response"_L1]["incomplete_details"_L1]["reason"_L1].toString();
        if (reason == "content_filter"_L1)
            reply.decline();
        else if (!reason.isEmpty())
            reply.cutOff();
        reply.complete();
    } else if (type == "response.failed"_L1) {
        reply.fail(event["response"_L1]["error"_L1]);
    } else if (type == "error"_L1) {
        // The details may be nested under "error" or stand in the event itself; in the second case
        // the whole event is passed on.
        reply.fail(event["error"_L1].isObject() ? event["error"_L1] : event);
    }
}

const BrainTransport responsesTransport{u"/responses", body, readEvent};

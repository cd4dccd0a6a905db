/*
 * Turns a Pi session file into a transcript. The folder and the time of its beginning come from
 * the first line, the messages, model, title and status from the end of the file, where each later
 * line overrides what an earlier one has set.
 */
#include "Sessions/Agents/Pi/PiTranscript.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Discovery/Transcripts.h"

using namespace Qt::StringLiterals;
using enum SessionAgentStatus;

static void readMessage(CLITranscript &transcript, const QJsonObject &line)
{
    const QJsonValue message = line["message"_L1];
    const QJsonValue role = message["role"_L1];
    // The result of a tool is not shown as a message, but still moves the status below.
    if (role == "user"_L1 || role == "assistant"_L1)
        transcript.append({.id = CardDetails::lastingId(line["id"_L1].toString()),
                           .isUser = role == "user"_L1,
                           .text = Transcripts::extractTextContent(message["content"_L1])});
    if (role == "assistant"_L1) {
        // The error becomes a line of its own; the suffix keeps its id apart from that of the
        // message it belongs to.
        if (message["stopReason"_L1] == "error"_L1)
            transcript.append({.id = CardDetails::lastingId(line["id"_L1].toString() + "error"_L1),
                               .text = message["errorMessage"_L1].toString()});
        CLITranscript::setIfNamed(transcript.model, message["model"_L1]);
        // An answer that stops to use a tool leaves the tool running; any other end of an answer
        // leaves Pi idle until a user's message or a tool's result puts it to work again.
        transcript.status = message["stopReason"_L1] == "toolUse"_L1 ? Running : Idle;
    } else if (role == "user"_L1 || role == "toolResult"_L1) {
        transcript.status = Processing;
    }
}

CLITranscript PiTranscript::read(const QString &path)
{
    CLITranscript transcript;
    // The end of a long file does not reach back to its first line, so the head is read
    // separately.
    const JsonLines head(Files::firstBytes(path, 8192));
    if (const auto first = head.begin(); first != head.end()) {
        transcript.cwd = (*first)["cwd"_L1].toString();
        transcript.begunAt = QDateTime::fromString((*first)["timestamp"_L1].toString(), Qt::ISODateWithMs);
    }
    for (const QJsonObject &line : JsonLines(Files::lastBytes(path, CLITranscript::window))) {
        if (line["type"_L1] == "message"_L1)
            readMessage(transcript, line);
        else if (line["type"_L1] == "model_change"_L1)
            CLITranscript::setIfNamed(transcript.model, line["modelId"_L1]);
        else if (line["type"_L1] == "session_info"_L1)
            CLITranscript::setIfNamed(transcript.title, line["name"_L1]);
    }
    transcript.addEarlierPrompt(path, "message"_L1);
    return transcript;
}

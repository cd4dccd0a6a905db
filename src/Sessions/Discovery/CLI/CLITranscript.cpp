#include "Sessions/Discovery/CLI/CLITranscript.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Text.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Discovery/Transcripts.h"

#include <QMap>

using namespace Qt::StringLiterals;
using enum SessionAgentStatus;

namespace {

constexpr qint64 window = 96 * 1024; // Codex begins with some 20 kB of instructions
constexpr qint64 longTurns[] = {4 * window, 16 * window, 64 * window};
constexpr qsizetype keptMessages = 4, longestPrompt = 280;

void readHeader(CLITranscript &transcript, const QJsonValue &header)
{
    transcript.cwd = header["cwd"_L1].toString();
    transcript.begunAt = QDateTime::fromString(header["timestamp"_L1].toString(), Qt::ISODateWithMs);
    transcript.isSubagent = header["thread_source"_L1].toString() == "subagent"_L1 || header["source"_L1].isObject();
    transcript.isUnattended = header["originator"_L1] == "codex_exec"_L1;
}

void setIfNamed(std::optional<QString> &member, const QJsonValue &value)
{
    if (const QString text = value.toString().trimmed(); !text.isEmpty())
        member = text;
}

void append(CLITranscript &transcript, SessionChatMessage message)
{
    if (message.text.isEmpty())
        return;
    message.text = Text::first(message.text, message.isUser ? longestPrompt : 2400);
    transcript.messages << std::move(message);
    if (transcript.messages.size() > keptMessages) {
        const bool isLastPrompt = std::ranges::count(transcript.messages, true, &SessionChatMessage::isUser) == 1
            && transcript.messages.constFirst().isUser;
        transcript.messages.removeAt(isLastPrompt ? 1 : 0);
    }
}

/// What the user wrote last in that part of a transcript. `member` is where a line has its message.
QString lastPrompt(const QByteArray &turn, QLatin1StringView member)
{
    for (const QByteArrayView text : JsonLines::newestFirst(turn)) {
        if (!text.contains(R"("role":"user")"))
            continue;
        const QJsonValue message = JsonLines::object(text)[member];
        const QString prompt = Transcripts::extractTextContent(message["content"_L1]);
        if (message["role"_L1] == "user"_L1 && !prompt.isEmpty() && !Transcripts::isInjected(prompt))
            return prompt;
    }
    return {};
}

/// Once the agent has read some files, the user's prompt lies far back.
void addEarlierPrompt(CLITranscript &transcript, const QString &path, QLatin1StringView member)
{
    if (std::ranges::any_of(transcript.messages, &SessionChatMessage::isUser))
        return;
    QString prompt;
    for (const qint64 size : longTurns) {
        if (prompt.isEmpty())
            prompt = lastPrompt(Files::lastBytes(path, size), member);
    }
    if (!prompt.isEmpty())
        transcript.messages.prepend({.isUser = true, .text = Text::first(prompt, longestPrompt)});
}

/// Follows the lines of a rollout.
class CodexReader
{
public:
    void readSettings(const QJsonObject &line)
    {
        if (line["type"_L1] == "session_meta"_L1 && m_transcript.cwd.isEmpty())
            readHeader(m_transcript, line["payload"_L1]);
        if (line["type"_L1] == "turn_context"_L1) {
            setIfNamed(m_transcript.model, line["payload"_L1]["model"_L1]);
            m_transcript.lastCwd = line["payload"_L1]["cwd"_L1].toString();
        }
    }

    void readWork(const QJsonObject &line)
    {
        const QJsonValue payload = line["payload"_L1];
        const QString type = payload["type"_L1].toString();
        if (type == "task_started"_L1 || type == "task_complete"_L1 || type == "turn_aborted"_L1) {
            m_transcript.status = type == "task_started"_L1 ? Processing : Idle;
            m_openCalls.clear();
        } else if (type == "function_call"_L1 || type == "custom_tool_call"_L1) {
            const CodexCall call = CodexCall::of(line);
            m_openCalls.insert(payload["call_id"_L1].toString(), call);
            if (call.kind == CodexCall::Kind::QuestionAside)
                m_questionAside = call.words;
        } else if (type == "function_call_output"_L1 || type == "custom_tool_call_output"_L1) {
            m_openCalls.remove(payload["call_id"_L1].toString());
            m_transcript.status = Processing;
        } else if (type == "message"_L1) {
            readMessage(line);
        }
    }

    CLITranscript finish()
    {
        for (const CodexCall &call : std::as_const(m_openCalls)) {
            m_transcript.status = Running;
            if (call.kind != CodexCall::Kind::Work && call.kind != CodexCall::Kind::QuestionAside)
                m_transcript.heldCall = call;
        }
        append(m_transcript, {.text = m_questionAside, .pendingBlockingTool = m_transcript.status == Idle});
        return m_transcript;
    }

private:
    void readMessage(const QJsonObject &line)
    {
        const QJsonValue message = line["payload"_L1];
        const QUuid id = CardDetails::lastingId(line["timestamp"_L1].toString());
        const QString text = Transcripts::extractTextContent(message["content"_L1]);
        if (message["role"_L1] == "assistant"_L1) {
            append(m_transcript, {.id = id, .text = text});
        } else if (message["role"_L1] == "user"_L1 && !Transcripts::isInjected(text)) {
            append(m_transcript, {.text = std::exchange(m_questionAside, {})});
            append(m_transcript, {.id = id, .isUser = true, .text = text});
        }
    }

    CLITranscript m_transcript;
    QMap<QString, CodexCall> m_openCalls; // by id
    QString m_questionAside; // until the user writes again
};

void readPiMessage(CLITranscript &transcript, const QJsonObject &line)
{
    const QJsonValue message = line["message"_L1];
    const QJsonValue role = message["role"_L1];
    if (role == "user"_L1 || role == "assistant"_L1)
        append(transcript,
               {.id = CardDetails::lastingId(line["id"_L1].toString()),
                .isUser = role == "user"_L1,
                .text = Transcripts::extractTextContent(message["content"_L1])});
    if (role == "assistant"_L1) {
        setIfNamed(transcript.model, message["model"_L1]);
        transcript.status = message["stopReason"_L1] == "toolUse"_L1 ? Running : Idle;
    } else if (role == "user"_L1 || role == "toolResult"_L1) {
        transcript.status = Processing;
    }
}

} // namespace

CLITranscript CLITranscript::ofCodex(const QString &path)
{
    CodexReader reader;
    for (const QJsonObject &line : JsonLines(Files::firstBytes(path, window))) {
        reader.readSettings(line);
        if (line["type"_L1] == "turn_context"_L1)
            break;
    }
    for (const QJsonObject &line : JsonLines(Files::lastBytes(path, window))) {
        reader.readSettings(line);
        reader.readWork(line);
    }
    CLITranscript transcript = reader.finish();
    addEarlierPrompt(transcript, path, "payload"_L1);
    return transcript;
}

CLITranscript CLITranscript::ofPi(const QString &path)
{
    CLITranscript transcript;
    const JsonLines head(Files::firstBytes(path, 8192));
    if (const auto first = head.begin(); first != head.end())
        readHeader(transcript, *first);
    for (const QJsonObject &line : JsonLines(Files::lastBytes(path, window))) {
        if (line["type"_L1] == "message"_L1)
            readPiMessage(transcript, line);
        else if (line["type"_L1] == "model_change"_L1)
            setIfNamed(transcript.model, line["modelId"_L1]);
        else if (line["type"_L1] == "session_info"_L1)
            setIfNamed(transcript.title, line["name"_L1]);
    }
    addEarlierPrompt(transcript, path, "message"_L1);
    return transcript;
}

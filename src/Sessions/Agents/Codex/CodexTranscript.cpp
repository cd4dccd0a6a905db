/*
 * Reads a rollout of Codex into a `CLITranscript` without going through a long file as a whole.
 * The start gives the header and the first settings, the end gives the messages, the status and
 * the calls without an output. `CodexReader` takes the lines in file order and keeps calls open
 * until their output or the turn's end arrives; `finish` then makes the status and the held call
 * of what is left, so it must come last.
 */
#include "Sessions/Agents/Codex/CodexTranscript.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Discovery/Transcripts.h"

#include <QMap>

using namespace Qt::StringLiterals;
using enum SessionAgentStatus;

namespace {

/// Follows the lines of a rollout.
class CodexReader
{
public:
    void readSettings(const QJsonObject &line)
    {
        // The first header wins; the end of a short file brings it round again.
        if (line["type"_L1] == "session_meta"_L1 && m_transcript.cwd.isEmpty())
            readHeader(line["payload"_L1]);
        if (line["type"_L1] == "turn_context"_L1) {
            CLITranscript::setIfNamed(m_transcript.model, line["payload"_L1]["model"_L1]);
            // Each turn replaces it, so it ends as the folder of the latest turn.
            m_transcript.lastCwd = line["payload"_L1]["cwd"_L1].toString();
        }
    }

    void readWork(const QJsonObject &line)
    {
        const QJsonValue payload = line["payload"_L1];
        const QString type = payload["type"_L1].toString();
        if (type == "task_started"_L1 || type == "task_complete"_L1 || type == "turn_aborted"_L1) {
            m_transcript.status = type == "task_started"_L1 ? Processing : Idle;
            // A call whose output was never written ends with its turn; left open, it would seem
            // to wait for ever.
            m_openCalls.clear();
            m_transcript.append({.id = CardDetails::lastingId(line["timestamp"_L1].toString()),
                                 .text = payload["error"_L1]["message"_L1].toString(), // as "usage limit reached"
                                 .isFailure = true});
        } else if (type == "function_call"_L1 || type == "custom_tool_call"_L1) {
            const CodexCall call = CodexCall::of(line);
            m_openCalls.insert(payload["call_id"_L1].toString(), call);
            // Kept apart from the open calls, since its output doesn't mean that the user has
            // answered. A newer one replaces it.
            if (call.kind == CodexCall::Kind::QuestionAside)
                m_questionAside = {.id = Transcripts::idOfAsk(call.at), .text = call.words};
        } else if (type == "function_call_output"_L1 || type == "custom_tool_call_output"_L1) {
            m_openCalls.remove(payload["call_id"_L1].toString());
            m_transcript.status = Processing;
        } else if (type == "message"_L1) {
            readMessage(line);
        }
    }

    CLITranscript finish()
    {
        // The map is sorted by call id, so if several calls may wait, the one with the highest id
        // is held, not necessarily the latest.
        for (const CodexCall &call : std::as_const(m_openCalls)) {
            m_transcript.status = Running;
            if (call.kind != CodexCall::Kind::Work && call.kind != CodexCall::Kind::QuestionAside)
                m_transcript.heldCall = call;
        }
        if (m_transcript.heldCall && m_openCalls.size() > 1) // nothing tells which of them waits
            m_transcript.heldCall->action.clear();
        // Still set only if the user has written nothing since, so just an unanswered question
        // gets this mark.
        m_questionAside.isQuestionAside = true;
        m_transcript.append(m_questionAside);
        return m_transcript;
    }

private:
    void readHeader(const QJsonValue &header)
    {
        m_transcript.cwd = header["cwd"_L1].toString();
        m_transcript.begunAt = QDateTime::fromString(header["timestamp"_L1].toString(), Qt::ISODateWithMs);
        // Either sign is enough: the named thread source, or a source that is an object instead of
        // plain text.
        m_transcript.isSubagent =
            header["thread_source"_L1].toString() == "subagent"_L1 || header["source"_L1].isObject();
        m_transcript.isUnattended = header["originator"_L1] == "codex_exec"_L1;
    }

    void readMessage(const QJsonObject &line)
    {
        const QJsonValue message = line["payload"_L1];
        const QUuid id = CardDetails::lastingId(line["timestamp"_L1].toString());
        const QString text = Transcripts::extractTextContent(message["content"_L1]);
        if (message["role"_L1] == "assistant"_L1) {
            m_transcript.append({.id = id, .text = text});
        } else if (message["role"_L1] == "user"_L1 && !Transcripts::isInjected(text)) {
            // The question goes in just before the reply, and is emptied so that `finish` doesn't
            // add it again as open.
            m_transcript.append(std::exchange(m_questionAside, {}));
            m_transcript.append({.id = id, .isUser = true, .text = text});
        }
    }

    CLITranscript m_transcript;
    QMap<QString, CodexCall> m_openCalls; // by id
    SessionChatMessage m_questionAside; // until the user writes again
};

} // namespace

CLITranscript CodexTranscript::read(const QString &path)
{
    CodexReader reader;
    // Only settings are read here. In a short file both windows hold the same lines, and reading
    // the work twice would double the messages.
    for (const QJsonObject &line : JsonLines(Files::firstBytes(path, CLITranscript::window))) {
        reader.readSettings(line);
        // The first turn completes the settings; later ones are taken from the end of the file.
        if (line["type"_L1] == "turn_context"_L1)
            break;
    }
    for (const QJsonObject &line : JsonLines(Files::lastBytes(path, CLITranscript::window))) {
        reader.readSettings(line);
        reader.readWork(line);
    }
    CLITranscript transcript = reader.finish();
    transcript.addEarlierPrompt(path, "payload"_L1);
    return transcript;
}

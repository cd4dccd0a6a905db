#include "Home/MadeUpTranscripts.h"

#include "Home/GeneratedHome.h"
#include "Platform/Json.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QUrl>

using namespace Qt::StringLiterals;
using Doing = MadeUpSession::Doing;

namespace {

/// A file is its head and whole turns; the last turn stops early unless the session rests.
struct Form
{
    QByteArray head;
    QByteArray untilToolCall;
    QByteArray waiting;
    QByteArray rest;
};

void writeTurns(const QString &path, const Form &form, const MadeUpSession &session, qint64 bytes)
{
    const QByteArray turn = MadeUpTranscripts::filled(form.untilToolCall + form.rest, session);
    const QByteArray end = session.doing == Doing::Resting ? form.rest : session.doing == Doing::Waiting ? form.waiting : "";
    GeneratedHome::write(path,
                         MadeUpTranscripts::filled(form.head, session) + turn.repeated(bytes / turn.size())
                             + MadeUpTranscripts::filled(form.untilToolCall + end, session),
                         session.lastActive);
}

QByteArray lines(std::initializer_list<QByteArray> each)
{
    return QByteArrayList(each).join('\n') + '\n';
}

QString dashed(QString folder)
{
    static const QRegularExpression other(u"[^A-Za-z0-9]"_s);
    return folder.replace(other, u"-"_s);
}

} // namespace

QByteArray MadeUpTranscripts::filled(QByteArray form, const MadeUpSession &session)
{
    const std::pair<QByteArrayView, QString> values[] = {
        {"$id", session.id},
        {"$folder", session.folder},
        {"$title", session.title},
        {"$prompt", session.prompt},
        {"$answer", session.answer},
        {"$output", u"notes.txt:12: a line that the search found, with „quotes“ and a path/like/this\n"_s.repeated(30)},
        {"$time", session.lastActive.toString(Qt::ISODateWithMs)},
        {"$ms", QString::number(session.lastActive.toMSecsSinceEpoch())},
    };
    for (const auto &[name, value] : values) {
        if (form.contains(name))
            form.replace(name, Json::text(QJsonArray{value}).sliced(2).chopped(2));
    }
    return form;
}

QString MadeUpTranscripts::writeClaudeCode(const QString &home, const MadeUpSession &session)
{
    const auto line = [](const QByteArray &members) {
        return R"({"parentUuid":"$id","isSidechain":false,"userType":"external","cwd":"$folder","sessionId":"$id","version":"2.1.358",)"
            + members + R"(,"uuid":"$id","timestamp":"$time"})";
    };
    const auto user = [&](const QByteArray &content) {
        return line(R"("type":"user","message":{"role":"user","content":)" + content + '}');
    };
    const auto assistant = [&](const QByteArray &block) {
        return line(R"("type":"assistant","message":{"model":"claude-opus-5-6","id":"msg_1","type":"message","role":"assistant","content":[)"
                    + block + R"(],"usage":{"input_tokens":6,"output_tokens":96}})");
    };
    const Form form{
        .head = lines({R"({"type":"permission-mode","permissionMode":"default","sessionId":"$id"})"}),
        .untilToolCall = lines({user(R"("$prompt")"), assistant(R"({"type":"text","text":"I will look at the files."})"),
                                assistant(R"({"type":"tool_use","id":"toolu_1","name":"Bash","input":{"command":"grep -rn line ."}})")}),
        .rest = lines({user(R"([{"tool_use_id":"toolu_1","type":"tool_result","content":"$output"}])"),
                       assistant(R"({"type":"text","text":"$answer"})"),
                       line(R"("type":"system","subtype":"turn_duration","durationMs":6050)"),
                       R"({"type":"ai-title","aiTitle":"$title","sessionId":"$id"})"})};
    const QString path = home + u"/.claude/projects/%1/%2.jsonl"_s.arg(dashed(session.folder), session.id);
    writeTurns(path, form, session, session.bytes);
    return path;
}

QString MadeUpTranscripts::writeCursor(const QString &home, const MadeUpSession &session)
{
    const Form form{
        .untilToolCall = lines(
            {R"({"role":"user","message":{"content":[{"type":"text","text":"<timestamp>$time</timestamp>\n<user_query>\n$prompt\n</user_query>"}]}})",
             R"({"role":"assistant","message":{"content":[{"type":"text","text":"I will look at the files.\n\n[REDACTED]"},)"
             R"({"type":"tool_use","name":"Write","input":{"path":"$folder/notes.txt","contents":"$output"}}]}})"}),
        .rest = lines({R"({"role":"assistant","message":{"content":[{"type":"text","text":"$answer"}]}})",
                       R"({"type":"turn_ended","status":"success"})"})};
    const QString path = home + u"/.cursor/projects/%1/agent-transcripts/%2/%2.jsonl"_s.arg(dashed(session.folder).mid(1), session.id);
    writeTurns(path, form, session, session.bytes);
    return path;
}

QString MadeUpTranscripts::writeGrok(const QString &grokHome, const MadeUpSession &session)
{
    const Form chat{
        .head = lines({R"({"type":"system","content":"Instructions of the tool."})",
                       R"({"type":"user","content":[{"type":"text","text":"<user_info>\nOS: linux\n</user_info>"}]})"}),
        .untilToolCall = lines(
            {R"({"type":"user","content":[{"type":"text","text":"<user_query>\n$prompt\n</user_query>"}],"prompt_index":0})",
             R"({"type":"assistant","content":"I will look at the files.","tool_calls":[{"id":"call_1","name":"run_terminal_cmd","arguments":"{\"command\":\"ls\"}"}]})"}),
        .rest = lines({R"({"type":"tool_result","tool_call_id":"call_1","content":"$output"})",
                       R"({"type":"assistant","content":"$answer","model_id":"grok-4.7"})"})};
    const auto update = [](const QByteArray &members) {
        return R"({"method":"session/update","params":{"sessionId":"$id","update":{"sessionUpdate":)" + members + "}}}";
    };
    const Form updates{
        .untilToolCall = lines({update(R"("user_message_chunk","content":{"type":"text","text":"$prompt"})"),
                                update(R"("tool_call","toolCallId":"call_1","title":"run_terminal_cmd","status":"pending")")}),
        .rest = lines({update(R"("tool_call_update","toolCallId":"call_1","status":"completed","rawOutput":"$output")"),
                       update(R"("agent_message_chunk","content":{"type":"text","text":"$answer"})"),
                       update(R"("turn_completed","stop_reason":"end_turn")")})};
    const Form events{
        .untilToolCall = lines({R"({"ts":"$time","type":"turn_started","session_id":"$id","model_id":"grok-4.7"})",
                                R"({"ts":"$time","type":"phase_changed","phase":"tool_execution"})"}),
        .waiting = lines({R"({"ts":"$time","type":"phase_changed","phase":"permission_prompt"})",
                          R"({"ts":"$time","type":"permission_requested","tool_name":"run_terminal_cmd"})"}),
        .rest = lines({R"({"ts":"$time","type":"turn_ended","outcome":"completed"})"})};

    const QString group = grokHome + u"/sessions/"_s + QString::fromLatin1(QUrl::toPercentEncoding(session.folder));
    const QString folder = group + u'/' + session.id;
    writeTurns(folder + u"/chat_history.jsonl"_s, chat, session, session.bytes / 2);
    writeTurns(folder + u"/updates.jsonl"_s, updates, session, session.bytes / 2);
    writeTurns(folder + u"/events.jsonl"_s, events, session, 0);
    GeneratedHome::write(folder + u"/summary.json"_s,
                         filled(R"({"info":{"id":"$id","cwd":"$folder"},"generated_title":"$title","current_model_id":"grok-4.7",)"
                                R"("updated_at":"$time","last_active_at":"$time"})", session),
                         session.lastActive);
    GeneratedHome::setModified(folder, session.lastActive);
    GeneratedHome::setModified(group, session.lastActive);
    return folder + u"/chat_history.jsonl"_s;
}

QString MadeUpTranscripts::writeCodex(const QString &home, const MadeUpSession &session)
{
    const auto line = [](const QByteArray &type, const QByteArray &payload) {
        return R"({"timestamp":"$time","type":")" + type + R"(","payload":{)" + payload + "}}";
    };
    const Form form{
        .head = lines({line("session_meta", R"("id":"$id","cwd":"$folder","originator":"codex-tui","source":"vscode")")}),
        .untilToolCall = lines(
            {line("event_msg", R"("type":"task_started")"), line("turn_context", R"("cwd":"$folder","model":"gpt-6-sol")"),
             line("response_item", R"("type":"message","role":"user","content":[{"type":"input_text","text":"$prompt"}])"),
             line("response_item", R"("type":"function_call","name":"exec_command","arguments":"{}","call_id":"call_1")")}),
        .waiting = lines({line("response_item", R"("type":"function_call_output","call_id":"call_1","output":"Read-only file system")"),
                          line("response_item", R"("type":"function_call","name":"exec_command","call_id":"call_2",)"
                                                R"("arguments":"{\"sandbox_permissions\":\"require_escalated\"}")")}),
        .rest = lines({line("response_item", R"("type":"function_call_output","call_id":"call_1","output":"$output")"),
                       line("response_item", R"("type":"message","role":"assistant","content":[{"type":"output_text","text":"$answer"}])"),
                       line("event_msg", R"("type":"task_complete","last_agent_message":"$answer")")})};
    const QString path = home + u"/.codex/sessions/%1-%2.jsonl"_s.arg(
        session.lastActive.toLocalTime().toString(u"yyyy/MM/dd/'rollout'-yyyy-MM-ddTHH-mm-ss"), session.id);
    writeTurns(path, form, session, session.bytes);
    return path;
}

QString MadeUpTranscripts::writePi(const QString &home, const MadeUpSession &session)
{
    const auto message = [](const QByteArray &members) {
        return R"({"type":"message","id":"a0b0c002","parentId":"a0b0c001","timestamp":"$time","message":{)" + members + R"(,"timestamp":$ms}})";
    };
    const Form form{
        .head = lines({R"({"type":"session","version":3,"id":"$id","timestamp":"$time","cwd":"$folder"})",
                       R"({"type":"session_info","id":"a0b0c001","parentId":null,"timestamp":"$time","name":"$title"})"}),
        .untilToolCall = lines(
            {message(R"("role":"user","content":[{"type":"text","text":"$prompt"}])"),
             message(R"("role":"assistant","content":[{"type":"toolCall","id":"call_1","name":"bash","arguments":{}}],"model":"gpt-6-sol","stopReason":"toolUse")")}),
        .rest = lines({message(R"("role":"toolResult","toolCallId":"call_1","content":[{"type":"text","text":"$output"}])"),
                       message(R"("role":"assistant","content":[{"type":"text","text":"$answer"}],"model":"gpt-6-sol","stopReason":"stop")")})};
    const QString path = home + u"/.pi/agent/sessions/--%1--/%2_%3.jsonl"_s.arg(
        session.folder.mid(1).replace(u'/', u'-'), session.lastActive.toString(u"yyyy-MM-ddTHH-mm-ss-zzz'Z'"), session.id);
    writeTurns(path, form, session, session.bytes);
    return path;
}

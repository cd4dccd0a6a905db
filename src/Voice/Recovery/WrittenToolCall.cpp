/*
 * Reads a model's reply as a tool call in one of several JSON shapes and turns it into the host's
 * own tool and argument names. `objectOfReply` parses the text; `callsFromObject` then chooses
 * between a single record, a `tool_calls` list and a `parts` list; and `makeCall` translates an
 * entry or refuses it. `singleWholeReplyCall` accepts the result only if exactly one call is left.
 * `isWholeReply` and `isCLIEventOutput` use the same parsing but no translation: one looks for
 * given tool names, the other for events of a CLI.
 */
#include "Voice/Recovery/WrittenToolCall.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Text.h"
#include "Voice/Recovery/MarkedToolCall.h"

using namespace Qt::StringLiterals;

using KeyNames = std::initializer_list<QStringView>;

// Compared with the `type` of an object and, for events, with that of its `item`.
constexpr QStringView cliAlreadyRanTypes[] = {u"tool_call",
                                              u"tool_use",
                                              u"tool",
                                              u"assistant",
                                              u"item.started",
                                              u"item.completed",
                                              u"response.output_item.done",
                                              u"tool_call_update",
                                              u"tool_result",
                                              u"command_execution",
                                              u"function_call"};

/// The first member that is a text and not blank, trimmed.
static QString stringField(const QJsonObject &object, KeyNames keys)
{
    for (const QStringView key : keys) {
        if (QString text = object[key].toString().trimmed(); !text.isEmpty())
            return text;
    }
    return {};
}

static QJsonObject argumentsObject(const QJsonObject &object, KeyNames keys)
{
    for (const QStringView key : keys) {
        // Arguments may be an object or a text that holds the JSON of one; a value that is neither
        // gives way to the next key.
        const QJsonValue value = object[key].isString() ? Json::parse(object[key].toString().toUtf8()) : object[key];
        if (value.isObject())
            return value.toObject();
    }
    return {};
}

/// Adds the outer braces that small models forget.
static QJsonObject objectOfReply(const QString &reply)
{
    const QByteArray text = MarkedToolCall::asJson(reply).trimmed().toUtf8();
    const QJsonValue value = Json::parse(text);
    // `"name":"grep","arguments":{}` becomes an object once it stands in braces. Text that is no
    // object either way gives an empty one, in which no call is found.
    return (value.isObject() ? value : Json::parse('{' + text + '}')).toObject();
}

static bool hasAlreadyRun(const QJsonObject &object)
{
    return Text::isAmong(stringField(object, {u"type"}), cliAlreadyRanTypes);
}

static bool isCLIEvent(const QJsonObject &object)
{
    return hasAlreadyRun(object) || hasAlreadyRun(object["item"_L1].toObject());
}

static QString hostToolName(const QString &name)
{
    // Each row begins with the host's name, which stands for all its spellings. Rows with fewer
    // than four are filled up with empty views, so an empty name is ruled out below before it can
    // match one.
    static constexpr std::array<QStringView, 4> spellings[] = {
        {u"create_folder", u"CreateFolder", u"mkdir"},
        {u"read_file", u"Read", u"read", u"readToolCall"},
        {u"write_file", u"Write", u"write", u"writeToolCall"},
        {u"edit", u"Edit"},
        {u"grep", u"Grep"},
        {u"list_dir", u"ls", u"glob", u"Glob"},
    };
    for (const auto &row : spellings) {
        if (!name.isEmpty() && Text::isAmong(name, row))
            return row.front().toString();
    }
    return {};
}

static QJsonObject hostArguments(const QString &tool, QJsonObject raw)
{
    const QString path = stringField(raw, {u"path", u"file_path", u"filePath"});
    if (tool == "read_file"_L1)
        return {{"path"_L1, path}};
    if (tool == "write_file"_L1)
        return {{"path"_L1, path}, {"content"_L1, stringField(raw, {u"content", u"fileText", u"text"})}};
    if (tool == "create_folder"_L1) {
        // The folder's name may come as `path`: `{"path":"Reports"}` gives the name Reports and
        // the parent Desktop.
        const QString parent = stringField(raw, {u"parent", u"directory"});
        return {{"name"_L1, stringField(raw, {u"name", u"folder", u"path"})},
                {"parent"_L1, parent.isEmpty() ? u"Desktop"_s : parent}};
    }
    if (tool == "grep"_L1 && !raw.contains("pattern"_L1))
        raw["pattern"_L1] = stringField(raw, {u"path"});
    return raw;
}

static bool argumentsAreUsable(const QString &tool, const QJsonObject &arguments)
{
    // Listing needs no argument; each other tool has one that mustn't be blank. `write_file` needs
    // only its path, so empty content is accepted.
    if (tool == "list_dir"_L1)
        return true;
    const QStringView required = tool == "create_folder"_L1 ? u"name" : tool == "grep"_L1 ? u"pattern" : u"path";
    return !stringField(arguments, {required}).isEmpty();
}

static QList<WrittenToolCall> makeCall(const QString &id, const QString &name, const QJsonObject &raw, qsizetype index)
{
    const QString tool = hostToolName(name);
    const QJsonObject arguments = hostArguments(tool, raw);
    // An unknown tool or a missing argument gives an empty list, so callers can append the result
    // without a check.
    if (tool.isEmpty() || !argumentsAreUsable(tool, arguments))
        return {};
    return {{id.isEmpty() ? u"call_%1"_s.arg(index) : id, tool, arguments}};
}

static QList<WrittenToolCall> callsFromToolRecord(const QJsonObject &record, qsizetype index)
{
    // Updates, results and completed records tell of a call that has been made; running it again
    // would repeat its effect.
    if (Text::isAmong(stringField(record, {u"type"}), {u"tool_call_update", u"tool_result"})
        || stringField(record, {u"subtype"}) == "completed"_L1)
        return {};
    if (const auto function = Json::as<QJsonObject>(record["function"_L1])) {
        return makeCall(stringField(record, {u"id"}), stringField(*function, {u"name"}),
                        argumentsObject(*function, {u"arguments", u"parameters", u"input"}), index);
    }
    return makeCall(stringField(record, {u"id", u"toolCallId"}), stringField(record, {u"name", u"toolName", u"tool"}),
                    argumentsObject(record, {u"arguments", u"parameters", u"input", u"rawInput"}), index);
}

static QList<WrittenToolCall> callsFromParts(const QJsonObject &object)
{
    const auto parts = Json::as<QList<QJsonObject>>(object["parts"_L1]).value_or(QList<QJsonObject>());
    QList<WrittenToolCall> calls;
    for (qsizetype index = 0; index < parts.size(); ++index) {
        const QJsonObject &part = parts[index];
        if (!part.contains("tool"_L1) && !Text::isAmong(stringField(part, {u"type"}), {u"tool", u"tool_use"}))
            continue;
        const QJsonValue input = part["input"_L1].isObject() ? part["input"_L1] : part["state"_L1]["input"_L1];
        // The index counts all parts, so after two texts the first tool without an id becomes
        // `call_2`.
        calls << makeCall(stringField(part, {u"id"}), stringField(part, {u"tool", u"name"}), input.toObject(), index);
    }
    // Only neighbours are compared, and ids are ignored: A, A, B becomes A, B, but A, B, A stays.
    const auto repeats = std::ranges::unique(calls, [](const WrittenToolCall &one, const WrittenToolCall &other) {
        return one.name == other.name && one.arguments == other.arguments;
    });
    calls.erase(repeats.begin(), repeats.end());
    return calls;
}

static QList<WrittenToolCall> callsFromObject(const QJsonObject &object)
{
    if (hasAlreadyRun(object))
        return {};
    // With a type, the object is one record if it names a tool, and otherwise a message with
    // parts.
    if (!stringField(object, {u"type"}).isEmpty()) {
        const bool namesTool = std::ranges::any_of(KeyNames{u"function", u"name", u"toolName", u"tool"},
                                                   [&object](QStringView key) { return object.contains(key); });
        return namesTool ? callsFromToolRecord(object, 0) : callsFromParts(object);
    }
    const auto records = Json::as<QList<QJsonObject>>(object["tool_calls"_L1]).value_or(QList<QJsonObject>{object});
    QList<WrittenToolCall> calls;
    for (qsizetype index = 0; index < records.size(); ++index)
        calls << callsFromToolRecord(records[index], index);
    return calls;
}

std::optional<WrittenToolCall> WrittenToolCall::singleWholeReplyCall(const QString &reply)
{
    const QList<WrittenToolCall> calls = callsFromObject(objectOfReply(reply));
    return calls.size() == 1 ? std::optional(calls.first()) : std::nullopt;
}

bool WrittenToolCall::isWholeReply(const QString &reply, const QStringList &tools)
{
    // The second try takes what stands before the first closing mark, so a call is also seen if
    // more text follows it.
    for (const QString &part : {reply, reply.section("</tool_call>"_L1, 0, 0)}) {
        const QJsonObject object = objectOfReply(part);
        const QJsonObject function = object["function"_L1].toObject();
        if (tools.contains(stringField(function.isEmpty() ? object : function, {u"name", u"toolName", u"tool"})))
            return true;
    }
    return false;
}

bool WrittenToolCall::isCLIEventOutput(const QString &reply)
{
    static const Expression lineBreaks(uR"(\v+)");
    // Events may come one to a line, so one such line among others is enough. Single lines get no
    // added braces.
    return isCLIEvent(objectOfReply(reply)) || std::ranges::any_of(reply.split(lineBreaks), [](const QString &line) {
               return isCLIEvent(Json::parse(line.trimmed().toUtf8()).toObject());
           });
}

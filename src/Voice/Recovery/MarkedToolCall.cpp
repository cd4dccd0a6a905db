/*
 * Rewrites a tool call in a model's own markup as the plain JSON form. `asJson` first strips the
 * opening and closing marks, then tries what is left as JSON, as a name with tagged parameters,
 * and as a name followed by a JSON object. When none of these fits, the caller gets the untouched
 * reply, not the stripped text.
 */
#include "Voice/Recovery/MarkedToolCall.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"

#include <QJsonArray>
#include <QJsonObject>

using namespace Qt::StringLiterals;

/// `<parameter=path>a</parameter>`, `<parameter name="path">a</parameter>`, `<arg_key>path</arg_key><arg_value>a</arg_value>`.
static QJsonObject parametersIn(const QString &text)
{
    static const Expression parameter(
        uR"x((?s)(?:<parameter(?:=|\s+name=")([\w\-]+)"?>|<arg_key>([\w\-]+)</arg_key>\s*<arg_value>)\n?(.*?)\n?</(?:parameter|arg_value)>)x");
    QJsonObject parameters;
    for (auto found = parameter->globalMatch(text); found.hasNext();) {
        const QRegularExpressionMatch each = found.next();
        // Each spelling in the pattern fills only one of the two name groups, so joining them
        // gives the name. Values stay texts, and a repeated name keeps the last one.
        parameters[each.captured(1) + each.captured(2)] = each.captured(3);
    }
    return parameters;
}

static QString written(const QString &name, const QJsonObject &arguments)
{
    return QString::fromUtf8(Json::text(QJsonObject{{"name"_L1, name}, {"arguments"_L1, arguments}}));
}

QString MarkedToolCall::asJson(const QString &reply)
{
    // Some models' marks contain "｜" and "▁". Examples: "<tool_call>", "[TOOL_CALLS]", "<|tool▁call▁begin|>".
    static const Expression opening(
        uR"((?i)\A\s*(?:<[|｜]?/?(?:tool|function|minimax:tool|python)[\w▁:]*[|｜]?>|\[TOOL_CALLS\]|```\w*\s))");
    // "<function=read_file>", "<invoke name="
    static const Expression call(uR"((?i)\A\s*<(?:function=|invoke\s+name="))");
    static const Expression closing(
        uR"((?i)(?:</(?:tool|function|minimax:tool)[\w:]*>|<[|｜][\w▁]+[|｜]>|\[/TOOL_CALLS\]|```)\s*\z)");
    static const Expression name(
        uR"((?s)\A\s*(?:function<｜tool▁sep｜>|<function=|<invoke\s+name="|functions\.)?([A-Za-z][\w\-]*)(?::\d+|"?>|\[ARGS\])?\s*(.*)\z)");
    static const Expression object(uR"((?s)\A(?:\s|```json|<\|\w+\|>)*(\{.*\})(?:\s|```|</\w+>|<\|\w+\|>)*\z)");

    QString text = reply;
    // The pattern is tied to the start, so marks that stand in a row come off one by one.
    while (text.contains(opening))
        text.remove(opening);
    if (text == reply && !text.contains(call))
        return reply;
    while (text.contains(closing))
        text.remove(closing);

    const QJsonValue value = Json::parse(text.trimmed().toUtf8());
    if (value.isObject())
        return text.trimmed();
    // A list of several calls fits no later step either, so the reply stays as it is.
    if (const QJsonArray calls = value.toArray(); calls.size() == 1 && calls[0].isObject())
        return QString::fromUtf8(Json::text(calls[0].toObject()));

    // With the opening mark gone, `read_file[ARGS]{"path":"a"}` gives the name `read_file` and the
    // object as the rest.
    const QRegularExpressionMatch named = name->match(text);
    if (!named.hasMatch())
        return reply;
    const QString rest = named.captured(2);
    if (const QJsonObject parameters = parametersIn(rest); !parameters.isEmpty())
        return written(named.captured(1), parameters);
    const QJsonValue arguments = Json::parse(object->match(rest).captured(1).toUtf8());
    return arguments.isObject() ? written(named.captured(1), arguments.toObject()) : reply;
}

#include "Sessions/Agents/Codex/CodexCall.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"

using namespace Qt::StringLiterals;

/// The texts that a member of that name is given, in JSON or JavaScript.
static QStringList valuesOf(QStringView member, const QString &source)
{
    // {sandbox_permissions: 'require_escalated', "justification": "May I?"}
    static const Expression assignment(uR"re((\w+)["']?\s*:\s*(["'`])((?:(?!\2)[^\\]|\\.)*+)\2(?=\s*[,}]))re");
    QStringList values;
    for (const QRegularExpressionMatch &found : assignment->globalMatch(source)) {
        if (found.capturedView(1) != member)
            continue;
        const QString written = found.captured(3).replace(u"\\'"_s, u"'"_s);
        values << Json::parse(u"[\"%1\"]"_s.arg(written).toUtf8())[0].toString(written).trimmed();
    }
    return values;
}

/// The only command, as Codex shows it; empty if the script makes it up as it runs.
static QString commandIn(const QString &source)
{
    const QStringList commands = valuesOf(u"cmd", source);
    const bool isWhole = commands.size() == 1 && source.count("tools."_L1) <= 1 && !commands[0].contains("${"_L1);
    return isWhole ? "$ "_L1 + commands[0] : QString();
}

/// The only patch; empty if the script makes it up as it runs.
static QString patchIn(const QString &source)
{
    static const Expression patch(uR"((?s)\*\*\* Begin Patch.*\*\*\* End Patch)");
    const QString written = patch->match(source).captured();
    if (source.count("tools."_L1) > 1 || written.contains("${"_L1))
        return {};
    const QString text =
        written.contains(u'\n') ? written : Json::parse(u"[\"%1\"]"_s.arg(written).toUtf8())[0].toString();
    return text.section(u'\n', 1, -2); // without the marks
}

CodexCall CodexCall::of(const QJsonObject &line)
{
    const QJsonValue call = line["payload"_L1];
    const QString name = call["name"_L1].toString();
    const QString source = call["arguments"_L1].toString(call["input"_L1].toString());
    const auto uses = [&](QLatin1StringView tool) { // also as "tools.message_user__request_user_input("
        return name == tool
            || (name == "exec"_L1
                && (source.contains("tools."_L1 + tool + u'(') || source.contains("__"_L1 + tool + u'(')));
    };
    const QDateTime at = QDateTime::fromString(line["timestamp"_L1].toString(), Qt::ISODateWithMs);

    if (uses("request_user_input"_L1))
        return {Kind::Question, valuesOf(u"question", source).join(u'\n'), at};
    if (uses("request_user_input_async"_L1))
        return {Kind::QuestionAside, valuesOf(u"title", source).join(u'\n'), at};
    if (source.contains("require_escalated"_L1)
        && valuesOf(u"sandbox_permissions", source).contains("require_escalated"_L1))
        return {Kind::Approval, valuesOf(u"justification", source).value(0).simplified(), at, commandIn(source)};
    if (uses("apply_patch"_L1))
        return {Kind::Patch, {}, at, patchIn(source)};
    return {Kind::Work, {}, at};
}

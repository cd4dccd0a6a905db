/*
 * Reads a call of the realtime model into the form that is judged and run. `plan` finds the tool,
 * passes each parameter of the catalog through `argument`, and then picks the busy line from the
 * arguments as read, not as sent.
 */
#include "Voice/Realtime/RealtimeToolPolicy.h"

#include "Platform/Text.h"
#include "Tools/BrainTool.h"

using namespace Qt::StringLiterals;

static int historyLimit(const QJsonValue &value)
{
    // A number counts as it is, a text by the whole number read from it, and all else as 40. So
    // 200 gives 80, "12" gives 12, and 0 gives 1.
    const double limit = value.toDouble(double(Text::toWholeNumber(value.toString()).value_or(40)));
    return int(std::clamp(limit, 1.0, 80.0));
}

/// Undefined for an argument that counts as absent.
static QJsonValue argument(QStringView tool, const QString &name, const QJsonObject &args)
{
    QJsonValue value = args[name];
    if (name == "target"_L1 && !value.isString())
        value = args["url"_L1].isString() ? args["url"_L1] : args["path"_L1];
    if (name == "limit"_L1 && tool == "read_session_history"_L1)
        return historyLimit(value);
    // False is the same as absent here, so only a true flag reaches the tool.
    if (name == "force"_L1 || name == "exact"_L1)
        return value.toBool() || value.toString().toLower() == "true"_L1 ? QJsonValue(true) : QJsonValue::Undefined;
    // Numbers count as flags too: 0 is false, 1 is true.
    if (name == "detach_tabs"_L1)
        return value.isDouble() ? QJsonValue(value.toDouble() != 0) : value.isBool() ? value : QJsonValue::Undefined;

    const bool isKeptAsWritten = tool.startsWith("mac_"_L1) || tool == "configure_open_voice"_L1;
    if (!value.isString() || isKeptAsWritten)
        return value;
    return name == "mode"_L1 ? value.toString().toLower() : value.toString().trimmed();
}

static QString busyLine(const BrainTool &tool, const QJsonObject &args)
{
    const auto lacks = [&args](QLatin1StringView name) { return args[name].toString().isEmpty(); };
    if (tool.name == "open_app"_L1)
        return u"Opening %1…"_s.arg(lacks("name"_L1) ? u"app"_s : args["name"_L1].toString());
    if (args["detach_tabs"_L1].toBool())
        return u"Separating tabs & arranging…"_s;
    if ((tool.name == "continue_session"_L1 && (lacks("query"_L1) || lacks("message"_L1)))
        || (tool.name == "run_agent_task"_L1 && lacks("task"_L1)))
        return {};
    return tool.realtime->busyLine.toString();
}

std::optional<RealtimeToolPolicy::Plan> RealtimeToolPolicy::plan(const QString &tool, const QJsonObject &args)
{
    const BrainTool *offered = BrainTools::find(tool);
    if (!offered || !offered->realtime)
        return std::nullopt;
    QJsonObject read;
    for (const BrainTool::Parameter &parameter : offered->realtime->parameters) {
        const QString name = parameter.name.toString();
        // Inserting an undefined value leaves the key out, so absent arguments don't appear as
        // nulls.
        read.insert(name, argument(offered->name, name, args));
    }
    return Plan{read, busyLine(*offered, read)};
}

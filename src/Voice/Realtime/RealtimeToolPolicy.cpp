#include "Voice/Realtime/RealtimeToolPolicy.h"

#include "Platform/Text.h"
#include "Voice/Realtime/RealtimeConfiguration.h"

using namespace Qt::StringLiterals;

constexpr std::pair<QStringView, QStringView> busyLines[] = {
    {u"read_notch_state", u"Reading notch state…"},
    {u"read_session_updates", u"Checking sessions…"},
    {u"read_session_history", u"Reading session history…"},
    {u"read_day_recap", u"Reading today's sessions…"},
    {u"continue_session", u"Delegating to session…"},
    {u"read_desktop", u"Looking at Desktop…"},
    {u"create_folder", u"Creating folder…"},
    {u"open_path", u"Opening…"},
    {u"reveal_in_finder", u"Opening the file manager…"},
    {u"open_terminal", u"Opening Terminal…"},
    {u"arrange_terminals", u"Arranging terminals…"},
    {u"mac_labels", u"Reading labels…"},
    {u"mac_ax_snapshot", u"Reading UI tree…"},
    {u"mac_click_label", u"Clicking…"},
    {u"mac_set_field", u"Setting field…"},
    {u"run_agent_task", u"Dispatching to agent…"},
};

static std::optional<QStringList> parametersOf(const QString &tool)
{
    for (const QJsonValue &entry : RealtimeConfiguration::tools()) {
        if (entry["name"_L1] == tool)
            return entry["parameters"_L1]["properties"_L1].toObject().keys();
    }
    return std::nullopt;
}

static int historyLimit(const QJsonValue &value)
{
    const double limit = value.toDouble(double(Text::toWholeNumber(value.toString()).value_or(40)));
    return int(std::clamp(limit, 1.0, 80.0));
}

/// Undefined for one that counts as absent.
static QJsonValue argument(const QString &tool, const QString &name, const QJsonObject &args)
{
    QJsonValue value = args[name];
    if (name == "target"_L1 && !value.isString())
        value = args["url"_L1].isString() ? args["url"_L1] : args["path"_L1];
    if (name == "limit"_L1 && tool == "read_session_history"_L1)
        return historyLimit(value);
    if (name == "force"_L1 || name == "exact"_L1)
        return value.toBool() || value.toString().toLower() == "true"_L1 ? QJsonValue(true) : QJsonValue::Undefined;
    if (name == "detach_tabs"_L1)
        return value.isDouble() ? QJsonValue(value.toDouble() != 0) : value.isBool() ? value : QJsonValue::Undefined;

    const bool isKeptAsWritten = tool.startsWith("mac_"_L1) || tool == "configure_open_voice"_L1;
    if (!value.isString() || isKeptAsWritten)
        return value;
    return name == "mode"_L1 ? value.toString().toLower() : value.toString().trimmed();
}

static QString busyLine(const QString &tool, const QJsonObject &args)
{
    const auto lacks = [&args](QLatin1StringView name) { return args[name].toString().isEmpty(); };
    if (tool == "open_app"_L1)
        return u"Opening %1…"_s.arg(lacks("name"_L1) ? u"app"_s : args["name"_L1].toString());
    if (args["detach_tabs"_L1].toBool())
        return u"Separating tabs & arranging…"_s;
    if ((tool == "continue_session"_L1 && (lacks("query"_L1) || lacks("message"_L1)))
        || (tool == "run_agent_task"_L1 && lacks("task"_L1)))
        return {};
    for (const auto &[name, line] : busyLines) {
        if (name == tool)
            return line.toString();
    }
    return {};
}

std::optional<RealtimeToolPolicy::Plan> RealtimeToolPolicy::plan(const QString &tool, const QJsonObject &args)
{
    const QString offered = tool == "open_url"_L1 ? u"open_path"_s : tool;
    const auto parameters = parametersOf(offered);
    if (!parameters)
        return std::nullopt;
    QJsonObject read;
    for (const QString &name : *parameters)
        read.insert(name, argument(offered, name, args));
    return Plan{read, busyLine(offered, read)};
}

#include "Desktop/Connectors/ConnectorToolPolicy.h"

#include "Platform/Json.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;
using ConnectorToolPolicy::Tool;

constexpr QStringView switchesKey = u"brillhaven.connectorToolEnabled";

/// By the tools' ids. One entry that is neither true nor false spoils them all.
static QJsonObject storedSwitches()
{
    const QJsonObject switches =
        Json::parse(BrillhavenSettings::liveStore().bytes(switchesKey).value_or(QByteArray())).toObject();
    const bool isSound =
        std::all_of(switches.begin(), switches.end(), [](const QJsonValue &value) { return value.isBool(); });
    return isSound ? switches : QJsonObject();
}

static bool isOffered(const Tool &tool)
{
    return ConnectorToolPolicy::isConnectorOn(tool.connectorId) && ConnectorToolPolicy::isEnabled(tool);
}

QList<Tool> ConnectorToolPolicy::catalog()
{
    using enum Tool::Safety;
    const QString blender = u"blender_mcp"_s;
    return {
        {blender, u"blender_list_objects"_s, u"List objects in the open Blender scene."_s, Safe, false},
        {blender, u"blender_create_object"_s, u"Create a mesh or empty in Blender."_s, Unsafe, false},
        {blender, u"blender_set_material"_s, u"Assign or tweak a material."_s, Unsafe, false},
        {blender, u"blender_eval_python"_s, u"Run a short Python snippet in Blender."_s, Unsafe, false},
        {u"desktop_harness"_s, u"desktop_task"_s, u"Multi-step desktop harness (AX + mouse)."_s, Unsafe, true},
        {u"browser_harness"_s, u"browser_task"_s, u"Chrome CDP via browser-harness."_s, Unsafe, true},
    };
}

std::optional<Tool> ConnectorToolPolicy::tool(const QString &name)
{
    for (const Tool &entry : catalog()) {
        if (entry.name == name)
            return entry;
    }
    return std::nullopt;
}

QList<Tool> ConnectorToolPolicy::tools(const QString &connectorId)
{
    QList<Tool> found = catalog();
    found.removeIf([&connectorId](const Tool &entry) { return entry.connectorId != connectorId; });
    return found;
}

bool ConnectorToolPolicy::isConnectorOn(const QString &connectorId)
{
    using namespace BrillhavenSettings;
    return (connectorId == "blender_mcp"_L1 && connectorBlenderMCP())
        || (connectorId == "desktop_harness"_L1 && desktopHarnessEnabled())
        || (connectorId == "browser_harness"_L1 && browserHarnessEnabled());
}

bool ConnectorToolPolicy::isEnabled(const Tool &tool)
{
    return storedSwitches().value(tool.id()).toBool(tool.grandfatherIfConnectorOn && isConnectorOn(tool.connectorId));
}

void ConnectorToolPolicy::setEnabled(const Tool &tool, bool isOn)
{
    QJsonObject switches = storedSwitches();
    switches.insert(tool.id(), isOn);
    BrillhavenSettings::persist(Json::text(switches), switchesKey);
}

QSet<QString> ConnectorToolPolicy::enabledToolNames()
{
    QSet<QString> names;
    for (const Tool &entry : catalog()) {
        if (isOffered(entry))
            names << entry.name;
    }
    return names;
}

QSet<QString> ConnectorToolPolicy::filterAllowed(QSet<QString> names)
{
    for (const Tool &entry : catalog()) {
        if (names.contains(entry.name) && !isOffered(entry))
            names.remove(entry.name);
    }
    return names;
}

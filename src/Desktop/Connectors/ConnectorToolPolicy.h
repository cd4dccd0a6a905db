#pragma once

#include "Platform/Cases.h"

#include <QSet>

/// A connector's tool is offered to the brain only while the connector and the tool are both switched on.
namespace ConnectorToolPolicy {

struct Tool
{
    enum class Safety { Safe, Unsafe };

    QString connectorId;
    QString name;
    QString detail;
    Safety safety = Safety::Unsafe;
    bool grandfatherIfConnectorOn = false; ///< follows its connector until its own switch is set

    QString id() const { return connectorId + u'.' + name; }
    bool operator==(const Tool &) const = default;
};
CASES(Tool::Safety, {Safe, u"safe"}, {Unsafe, u"unsafe"})

QList<Tool> catalog();
std::optional<Tool> tool(const QString &name);
QList<Tool> tools(const QString &connectorId);

bool isConnectorOn(const QString &connectorId);
/// The tool's own switch, which may be on while its connector is off.
bool isEnabled(const Tool &tool);
void setEnabled(const Tool &tool, bool isOn);

QSet<QString> enabledToolNames();
/// Without the connector tools that are not offered now.
QSet<QString> filterAllowed(QSet<QString> names);

} // namespace ConnectorToolPolicy

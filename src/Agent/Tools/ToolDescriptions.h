#pragma once

#include <QJsonArray>
#include <QJsonObject>

/// The catalog's entries. Their texts are all that a brain learns about a tool, its ranges and defaults included.
namespace ToolDescriptions {

struct Parameter
{
    enum Type { String, Integer, Boolean };
    enum Need { Optional, Required };

    QStringView name;
    Type type;
    QStringView description;
    Need need = Optional;
};

QJsonObject tool(QStringView name, QStringView description, std::initializer_list<Parameter> parameters = {});

QJsonArray sessionTools();
QJsonArray workspaceTools();
QJsonArray productivityTools();
QJsonArray desktopTools();

} // namespace ToolDescriptions

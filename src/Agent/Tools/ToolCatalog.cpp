#include "Agent/Tools/ToolCatalog.h"

#include "Agent/Tools/ToolDescriptions.h"
#include "Settings/CodingAgent.h"

using namespace Qt::StringLiterals;

QJsonObject ToolDescriptions::tool(QStringView name, QStringView description,
                                   std::initializer_list<Parameter> parameters)
{
    constexpr QLatin1StringView typeNames[] = {"string"_L1, "integer"_L1, "boolean"_L1};
    QJsonObject properties;
    QJsonArray required;
    for (const Parameter &parameter : parameters) {
        properties[parameter.name] = QJsonObject{{"type"_L1, typeNames[parameter.type]},
                                                 {"description"_L1, CodingAgents::completed(parameter.description)}};
        if (parameter.need == Parameter::Required)
            required << parameter.name.toString();
    }
    QJsonObject schema{{"type"_L1, "object"_L1}, {"properties"_L1, properties}};
    if (!required.isEmpty())
        schema["required"_L1] = required;
    const QJsonObject function{{"name"_L1, name.toString()},
                               {"description"_L1, CodingAgents::completed(description)},
                               {"parameters"_L1, schema}};
    return {{"type"_L1, "function"_L1}, {"function"_L1, function}};
}

const QJsonArray &RivuderoToolLoop::tools()
{
    using namespace ToolDescriptions;
    static const QJsonArray catalog = [] {
        QJsonArray all;
        for (const QJsonArray &family : {sessionTools(), workspaceTools(), productivityTools(), desktopTools()}) {
            for (const QJsonValue &entry : family)
                all << entry;
        }
        return all;
    }();
    return catalog;
}

QJsonArray RivuderoToolLoop::filteredTools(const std::optional<QSet<QString>> &allowed)
{
    if (!allowed || allowed->isEmpty())
        return tools();
    QJsonArray selected;
    for (const QJsonValue &entry : tools()) {
        if (allowed->contains(entry["function"_L1]["name"_L1].toString()))
            selected << entry;
    }
    return selected;
}

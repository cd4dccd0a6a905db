#include "Agent/Tools/ToolCatalog.h"

#include "Settings/CodingAgent.h"
#include "Tools/BrainTool.h"

using namespace Qt::StringLiterals;

const QJsonArray &RivuderoToolLoop::tools()
{
    static const QJsonArray catalog = [] {
        QJsonArray all;
        for (const BrainTool &tool : BrainTools::all()) {
            const QJsonObject function{{"name"_L1, tool.name.toString()},
                                       {"description"_L1, CodingAgents::withLaterAgents(tool.description)},
                                       {"parameters"_L1, BrainTools::schema(tool.parameters)}};
            all << QJsonObject{{"type"_L1, "function"_L1}, {"function"_L1, function}};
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

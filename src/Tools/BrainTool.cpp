#include "Tools/BrainTool.h"

#include "Platform/Text.h"
#include "Settings/CodingAgent.h"
#include "Tools/BrainToolFamilies.h"

#include <QJsonArray>

using namespace Qt::StringLiterals;

const QList<BrainTool> &BrainTools::all()
{
    using namespace BrainToolFamilies;
    // Never destroyed: the gate may still judge a call while the process ends.
    static const auto &tools = *new QList<BrainTool>(sessions() + workspace() + organizer() + desktop());
    return tools;
}

const BrainTool *BrainTools::find(QStringView name)
{
    for (const BrainTool &tool : all()) {
        if (!name.isEmpty() && (tool.name == name || tool.otherNames.contains(name)))
            return &tool;
    }
    return nullptr;
}

QStringList BrainTools::phrases(const QStringList &names)
{
    QStringList phrases;
    for (const QString &name : names) {
        const BrainTool *tool = find(name);
        phrases << (tool ? tool->phrase.toString() : Text::capitalized(QString(name).replace(u'_', u' ')));
    }
    return phrases;
}

BrainTool::AtPath BrainTools::atPath(QStringView name)
{
    const BrainTool *tool = find(name);
    return tool ? tool->atPath : BrainTool::AtPath::Nothing;
}

BrainTool::InWindow BrainTools::inWindow(QStringView name)
{
    const BrainTool *tool = find(name);
    return tool ? tool->inWindow : BrainTool::InWindow::Nothing;
}

QSet<QString> BrainTools::offered(BrainTool::Offer offer)
{
    QSet<QString> names;
    for (const BrainTool &tool : all()) {
        if (tool.offer == offer)
            names << tool.name.toString();
    }
    return names;
}

QJsonObject BrainTools::schema(const QList<BrainTool::Parameter> &parameters)
{
    constexpr QLatin1StringView typeNames[] = {"string"_L1, "integer"_L1, "boolean"_L1};
    QJsonObject properties;
    QJsonArray required;
    for (const BrainTool::Parameter &parameter : parameters) {
        QJsonObject property{{"type"_L1, typeNames[parameter.type]}};
        if (!parameter.description.isEmpty())
            property["description"_L1] = CodingAgents::withLaterAgents(parameter.description);
        if (!parameter.choices.isEmpty())
            property["enum"_L1] = QJsonArray::fromStringList(parameter.choices.toString().split(u' '));
        properties[parameter.name] = property;
        if (parameter.need == BrainTool::Parameter::Required)
            required << parameter.name.toString();
    }
    QJsonObject schema{{"type"_L1, "object"_L1}, {"properties"_L1, properties}};
    if (!required.isEmpty())
        schema["required"_L1] = required;
    return schema;
}

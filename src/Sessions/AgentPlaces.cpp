#include "Sessions/AgentPlaces.h"

#include "Platform/Children/SharedEnvironment.h"
#include "Platform/Facilities/ProcessEnvironments.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

static QStringList placeVariables()
{
    QStringList names;
    for (const LiveAgentKind kind : CodingAgents::supported)
        names << CodingAgents::of(kind).folderVariable << CodingAgents::of(kind).placeVariables;
    names.removeAll(QString());
    return names;
}

std::optional<QProcessEnvironment> AgentPlaces::environmentOf(int pid, const Processes &processes)
{
    static const auto &names = *new QStringList(placeVariables());
    const auto *environments = dynamic_cast<const ProcessEnvironments *>(&processes);
    auto found = environments ? environments->environment(pid, names) : std::nullopt;
    if (!found)
        return std::nullopt;
    for (const QString &name : found->keys()) {
        const QString place = found->value(name).trimmed();
        const bool isBelowCwd =
            !place.isEmpty() && !Text::startsWithAny(place, {u"/", u"~"}) && name != "OPENCODE_DB"_L1;
        if (isBelowCwd)
            found->insert(name, processes.folder(pid) + u'/' + place);
    }
    return sharedEnvironment(*std::move(found));
}

QString AgentPlaces::folderOf(LiveAgentKind kind, int pid, const Platform &platform)
{
    const auto own = environmentOf(pid, *platform.processes);
    return CodingAgents::folder(kind, platform.folders.home, own.value_or(QProcessEnvironment::systemEnvironment()));
}

#include "Sessions/AgentWorkspacePolicy.h"

#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;

bool AgentWorkspacePolicy::isWeakWorkspace(const QString &path, const QString &home)
{
    const QString folder = Paths::standardized(path.trimmed(), home);
    return ProjectFolders::isGenericHomeCwd(folder, home)
        || (Paths::parent(folder) == home
            && Text::isAmong(Paths::lastComponent(folder),
                             {u"Desktop", u"Documents", u"Downloads", u"Movies", u"Videos", u"Music", u"Pictures"}));
}

std::optional<QString> AgentWorkspacePolicy::inferCwd(const QString &task, QList<AgentSession> sessions)
{
    // A cloud agent has a web address in the place of its folder.
    sessions.removeIf([](const AgentSession &card) {
        return card.isSubagent() || card.isPersonaCard() || card.cwd.isEmpty() || card.source == "cursor-cloud"_L1;
    });
    if (sessions.isEmpty())
        return std::nullopt;

    const QString wanted = task.toLower();
    QList<AgentSession> agents;
    for (const AgentSession &card : std::as_const(sessions)) {
        const QString project = card.projectName.toLower();
        const QString leaf = Paths::lastComponent(card.cwd).toLower();
        if ((!Text::isAmong(project, {u"", u"cursor", u"vessa"}) && wanted.contains(project))
            || (Text::isLongerThan(leaf, 2) && wanted.contains(leaf)) || wanted.contains(card.cwd.toLower()))
            return card.cwd;
        if (LiveAgentKinds::fromSource(card.source) != LiveAgentKind::Other)
            agents << card;
    }
    return SessionOrder::newest(agents.isEmpty() ? sessions : agents).cwd;
}

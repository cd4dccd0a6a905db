#include "Sessions/AgentWorkspacePolicy.h"

#include "Platform/Paths.h"
#include "Sessions/ProjectFolders.h"

#include <algorithm>

bool AgentWorkspacePolicy::isWeakWorkspace(const QString &path, const QString &home)
{
    static constexpr QStringView names[] = {u"Desktop", u"Documents", u"Downloads", u"Movies", u"Music", u"Pictures"};
    const QString folder = Paths::standardized(path.trimmed(), home);
    return ProjectFolders::isGenericHomeCwd(folder, home)
        || (std::ranges::count(names, Paths::lastComponent(folder)) > 0 && Paths::parent(folder) == home);
}

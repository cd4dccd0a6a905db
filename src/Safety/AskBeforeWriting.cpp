#include "Safety/AskBeforeWriting.h"

#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/HostWorkspacePaths.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using HostWorkspaceTools::realPath;

constexpr QStringView systemFolders[] = {u"/boot", u"/etc", u"/usr"};
constexpr QStringView secretNames[] = {u"id_rsa", u"auth.json", u"credentials", u"keychain"};
constexpr QStringView shellStartupNames[] = {u".zshrc",       u".zprofile", u".zshenv",       u".zlogin",
                                             u".bash_logout", u".bashrc",   u".bash_profile", u".bash_login",
                                             u".profile",     u".kshrc",    u".cshrc",        u".tcshrc"};
/// OpenCode runs what it is told there. A "HEAD" makes a repository of any folder, whose settings git obeys.
constexpr QStringView selfRunningFiles[] = {u"opencode.json", u"opencode.jsonc", u"head"};

static bool isKnownByName(const QString &path)
{
    const QString lower = path.toLower(), file = Paths::lastComponent(lower);
    return std::ranges::any_of(systemFolders, [&](QStringView folder) { return Paths::isWithin(lower, folder); })
        || Text::containsAny(file, secretNames) || Text::isAmong(file, shellStartupNames)
        || Text::isAmong(file, selfRunningFiles) || file.endsWith(".desktop"_L1)
        || lower.split(u'/').contains(".git"_L1);
}

/// Git, editors, builds and containers run what lies in a project's hidden folders. Those that lead to the workspace
/// don't count.
static bool isInHiddenFolder(const QString &path, const QString &workspace)
{
    return Paths::parent(path).indexOf("/."_L1, Paths::isWithin(path, workspace) ? workspace.size() : 0) >= 0;
}

/// Git runs what a repository's settings name, whatever its folder is called. The worktrees in there are projects.
static bool isInBareRepository(const QString &path)
{
    const QString folder = Paths::parent(path);
    if (folder.size() < 2 || QFileInfo(folder + "/.git"_L1).isFile())
        return false;
    const bool isRepository = QFileInfo::exists(folder + "/HEAD"_L1) && QFileInfo::exists(folder + "/objects"_L1);
    return isRepository || isInBareRepository(folder);
}

/// The hidden entries of the home folder hold the programs' settings. Agents keep copies of projects there too.
static bool isHiddenInHome(const QString &path, const QString &workspace)
{
    const QString hidden = realPath(Platform::current().folders.home) + "/."_L1;
    const QString project = realPath(workspace);
    const bool isProjectHidden = project.startsWith(hidden) && QFileInfo::exists(project + "/.git"_L1);
    return path.startsWith(hidden) && !(isProjectHidden && Paths::isWithin(path, project));
}

/// The folders for settings and data, wherever the session's variables have moved them, and those whose programs the
/// user or this program runs by their names.
static QStringList ownPlaces()
{
    const Platform &platform = Platform::current();
    const QString config = Paths::parent(platform.folders.settings);
    const QString data = BrillhavenAppSupport::applicationSupportDirectory();
    const QString &home = platform.folders.home;
    const QString desktop = home + "/Desktop"_L1;
    return {
        home + "/bin"_L1,        platform.folders.settings, config + "/autostart"_L1,       config + "/systemd"_L1,
        data + "/Brillhaven"_L1, data + "/applications"_L1, platform.bundle.resourceFolder, desktop + "/brillhaven"_L1,
        desktop + "/Peltrook"_L1};
}

/// The session starts the services that are described there. Network drives and a sandbox's files are mounted there, too.
static bool isInRuntimeFolder(const QString &path)
{
    const QString folder = realPath(qEnvironmentVariable("XDG_RUNTIME_DIR"));
    return Paths::isWithin(path, folder) && !Paths::isWithin(path, folder + "/gvfs"_L1)
        && !Paths::isWithin(path, folder + "/doc"_L1);
}

bool AskBeforeWriting::isNeededFor(const QString &path, const QString &workspace)
{
    const QString real = realPath(path);
    return real.isEmpty() || isKnownByName(path) || isKnownByName(real) || isInBareRepository(real)
        || isHiddenInHome(path, workspace) || isHiddenInHome(real, workspace) || isInHiddenFolder(path, workspace)
        || isInHiddenFolder(real, realPath(workspace)) || isInRuntimeFolder(real)
        || std::ranges::any_of(ownPlaces(),
                               [&real](const QString &place) { return Paths::isWithin(real, realPath(place)); });
}

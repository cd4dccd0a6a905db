#include "Safety/SensitivePlaces.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/HostWorkspacePaths.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using HostWorkspaceTools::realPath;

// Git's own files are among them: they name programs that the user's next "git status" runs.
constexpr QStringView sensitiveNeedles[] = {u"/system/",
                                            u"/library/launch",
                                            u"/etc/",
                                            u"/usr/bin",
                                            u"/applications/",
                                            u"~/.ssh",
                                            u"/.ssh/",
                                            u"id_rsa",
                                            u"auth.json",
                                            u"credentials",
                                            u"keychain",
                                            u"/library/preferences",
                                            u"/library/application support",
                                            u"/library/launchagents",
                                            u"/library/launchdaemons",
                                            u"/.config/autostart/",
                                            u"/.config/autostart-scripts/",
                                            u"/systemd/",
                                            u"/.local/share/applications/",
                                            u"/usr/lib",
                                            u"/boot/",
                                            u"/keyrings/",
                                            u"/.config/environment.d/",
                                            u"/.config/plasma-workspace/",
                                            u"/.config/fish/",
                                            u"/.bashrc.d/",
                                            u"/dbus-1/services/",
                                            u"/spool/cron/",
                                            u"/.git/",
                                            u"/.config/git/"};
constexpr QStringView shellStartupNames[] = {
    u".zshrc",      u".zprofile", u".zshenv",   u".zlogin",     u".bash_logout",     u".bashrc",    u".bash_profile",
    u".bash_login", u".profile",  u".kshrc",    u".cshrc",      u".tcshrc",          u".zlogout",   u".bash_aliases",
    u".xprofile",   u".xinitrc",  u".xsession", u".xsessionrc", u".pam_environment", u".gitconfig", u".git"};

static bool dangerousPath(const QString &path)
{
    const QString lower = path.toLower();
    return Text::isAmong(Paths::lastComponent(lower), shellStartupNames) || Text::containsAny(lower, sensitiveNeedles);
}

/// Those that a name does not give away: moved by the session's variables, or linked into a folder of dot files.
static QStringList placesOfThisUser()
{
    const Platform &platform = Platform::current();
    const Folders &folders = platform.folders;
    const QString config = Paths::parent(folders.settings);
    const QString data = BrillhavenAppSupport::applicationSupportDirectory();

    QStringList places = ChildProcess::userFolders();
    places << folders.settings << data + "/Brillhaven"_L1 << data + "/applications"_L1
           << platform.bundle.resourceFolder;
    for (const QStringView name : shellStartupNames)
        places << folders.home + u'/' + name.toString();
    for (const auto name : {"/autostart"_L1, "/systemd"_L1, "/environment.d"_L1, "/fish"_L1, "/git"_L1})
        places << config + name;
    // We run scripts and programs that we find there.
    for (const auto name : {"/Desktop/brillhaven"_L1, "/Desktop/Peltrook"_L1, "/Desktop/opengrok"_L1})
        places << folders.home + name;
    return places;
}

/// The hidden entries of the home folder hold the programs' settings, and those of a terminal name what it runs.
static bool isAmongSettings(const QString &path, const QString &workspace)
{
    const QString hidden = realPath(Platform::current().folders.home) + "/."_L1;
    const QString project = realPath(workspace);
    // Agents keep their copies of a project there.
    const bool isProjectHidden = project.startsWith(hidden) && QFileInfo::exists(project + "/.git"_L1);
    return path.startsWith(hidden) && !(isProjectHidden && Paths::isWithin(path, project));
}

bool SensitivePlaces::contain(const QString &path, const QString &workspace)
{
    const QString real = realPath(path);
    if (real.isEmpty() || dangerousPath(path) || dangerousPath(real))
        return true;
    if (isAmongSettings(real, workspace) || isAmongSettings(path, workspace))
        return true;
    return std::ranges::any_of(placesOfThisUser(),
                               [&real](const QString &place) { return Paths::isWithin(real, realPath(place)); });
}

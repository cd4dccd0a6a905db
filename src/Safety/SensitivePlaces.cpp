#include "Safety/SensitivePlaces.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/GuardedGit.h"
#include "Safety/HostWorkspacePaths.h"

#include <QDir>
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
// In any project: what git, editors, package managers and debuggers run by themselves, or as soon as they are started.
constexpr QStringView selfRunningNeedles[] = {u"/.husky/",
                                              u"/.githooks/",
                                              u"/.lefthook/",
                                              u"/.vscode/",
                                              u"/.idea/",
                                              u"/.fleet/",
                                              u"/.zed/",
                                              u"/.devcontainer/",
                                              u"/.claude/settings",
                                              u"/.claude/hooks/",
                                              u"/.cursor/mcp.json",
                                              u"/.cursor/hooks",
                                              u"/.codex/config",
                                              u"/.gemini/settings",
                                              u"/.opencode/plugin",
                                              u"/node_modules/.bin/",
                                              u"/.yarn/",
                                              u"/.cargo/config",
                                              u"/.venv/bin/",
                                              u"/venv/bin/",
                                              u"/site-packages/",
                                              u"/.mise/",
                                              u"/.direnv/",
                                              u"/.bundle/config",
                                              u"/.mvn/",
                                              u"/gradle/wrapper/",
                                              u"/.gradle/init"};
constexpr QStringView selfRunningNames[] = {
    u".mcp.json",    u".envrc",        u"mise.toml",      u".mise.toml",       u".npmrc",
    u".yarnrc",      u".yarnrc.yml",   u".pnpmfile.cjs",  u"bunfig.toml",      u".pre-commit-config.yaml",
    u"lefthook.yml", u".lefthook.yml", u".exrc",          u".vimrc",           u".nvimrc",
    u".nvim.lua",    u".lvimrc",       u".dir-locals.el", u".gdbinit",         u".lldbinit",
    u".rprofile",    u".irbrc",        u".pryrc",         u"sitecustomize.py", u"usercustomize.py",
    u"opencode.json"};
constexpr QStringView shellStartupNames[] = {
    u".zshrc",      u".zprofile", u".zshenv",   u".zlogin",     u".bash_logout",     u".bashrc",    u".bash_profile",
    u".bash_login", u".profile",  u".kshrc",    u".cshrc",      u".tcshrc",          u".zlogout",   u".bash_aliases",
    u".xprofile",   u".xinitrc",  u".xsession", u".xsessionrc", u".pam_environment", u".gitconfig", u".git"};

static bool dangerousPath(const QString &path)
{
    const QString lower = path.toLower();
    const QString name = Paths::lastComponent(lower);
    return Text::isAmong(name, shellStartupNames) || Text::isAmong(name, selfRunningNames)
        || name.endsWith(".code-workspace"_L1) || Text::containsAny(lower, sensitiveNeedles)
        || Text::containsAny(lower, selfRunningNeedles);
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

/// Git runs what lies in the folder that its settings name for hooks, which may be any.
static bool isGitHook(const QString &path)
{
    QString folder = Paths::parent(path);
    while (!folder.isEmpty() && folder != "/"_L1 && !QFileInfo(folder).isDir())
        folder = Paths::parent(folder);
    const auto git = GuardedGit::in(folder);
    if (!git)
        return true;
    ChildProcess::Command settings =
        git->command({u"config"_s, u"--show-scope"_s, u"--type=path"_s, u"--get-all"_s, u"core.hooksPath"_s});
    settings.limit = std::chrono::seconds(2);
    const auto answer = ChildProcess::runBlocking(settings);
    if (!answer)
        return true;
    for (const QString &line : QString::fromLocal8Bit(answer->output).split(u'\n', Qt::SkipEmptyParts)) {
        const QString hooks = QDir::cleanPath(line.section(u'\t', 1));
        if (line.startsWith("command"_L1)) // our own, which keeps git from running any here
            continue;
        if (hooks.startsWith(u'/') ? Paths::isWithin(path, realPath(hooks)) : path.contains(u'/' + hooks + u'/'))
            return true;
    }
    return false;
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
    if (isAmongSettings(real, workspace) || isAmongSettings(path, workspace) || isGitHook(real))
        return true;
    return std::ranges::any_of(placesOfThisUser(),
                               [&real](const QString &place) { return Paths::isWithin(real, realPath(place)); });
}

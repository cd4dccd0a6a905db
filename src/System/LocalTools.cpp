/*
 * Finds the tools, applications and scripts of the runtimes, builds the environment for programs
 * that are started, and finds or ends llama-servers that this run may not have started. The
 * lookups share `searchPath`, and `loginEnvironment` passes the same folders on as `PATH`, so a
 * started program finds what was found here. An empty path means that nothing was found. For
 * running servers, `llamaServers` picks the processes, and its two callers decide which of them to
 * end.
 */
#include "System/LocalTools.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"

#include <QFileInfo>
#include <QStandardPaths>

#include <unistd.h>

using namespace Qt::StringLiterals;

static QStringList searchPath()
{
    // The user's folders come first and win if a tool exists twice, since `removeDuplicates` keeps
    // the first occurrence. Empty parts of `PATH` are skipped, as they would otherwise stand for
    // the current folder.
    QStringList folders = ChildProcess::userFolders() + qEnvironmentVariable("PATH").split(u':', Qt::SkipEmptyParts);
    folders.removeDuplicates();
    return folders;
}

InstallPaths LocalTools::installPaths()
{
    const auto toolOrApplication = [](const QString &tool, QStringView application) {
        const QString path = whichOnPATH(tool);
        return path.isEmpty() ? appPath(application) : path;
    };
    return {.llama = whichOnPATH(u"llama-server"_s),
            .ollama = toolOrApplication(u"ollama"_s, ollamaApplication),
            .lms = toolOrApplication(u"lms"_s, lmStudioApplication),
            .vmlx = whichOnPATH(u"vmlx"_s),
            .mlxOK = mlxLmLooksInstalled(),
            .sidecar = agentSidecarScriptPath()};
}

QString LocalTools::whichOnPATH(const QString &name)
{
    return QStandardPaths::findExecutable(name, searchPath());
}

QString LocalTools::appPath(QStringView bundleIdentifier)
{
    return Platform::current().applications->installed(bundleIdentifier.toString());
}

// The package may lie in an environment whose tools aren't on the search path, so its folder is
// looked for first. Other environments or Python versions are noticed only through the tools
// `mlx_lm` and `mlx_lm.server`.
bool LocalTools::mlxLmLooksInstalled()
{
    for (const QStringView python : {u".local/lib/python3.12", u".local/lib/python3.11", u"mlx-env/lib/python3.12",
                                     u"mlx-env/lib/python3.11", u"venvs/mlx/lib/python3.12"}) {
        if (QFileInfo::exists(u"%1/%2/site-packages/mlx_lm"_s.arg(Platform::current().folders.home, python)))
            return true;
    }
    return !whichOnPATH(u"mlx_lm"_s).isEmpty() || !whichOnPATH(u"mlx_lm.server"_s).isEmpty();
}

QString LocalTools::agentSidecarScriptPath()
{
    const Platform &platform = Platform::current();
    // A program that runs where it was built lies in "src" of a build folder of the source tree.
    const QString installation = platform.bundle.resourceFolder;
    // "/x/build/src" leads to "/x", while an installed program uses its resource folder as it is.
    const QString root = installation.endsWith("/src"_L1) ? Paths::parent(Paths::parent(installation)) : installation;
    for (const QString &folder : {root, QString(platform.folders.home + "/Desktop/brillhaven"_L1)}) {
        const QString script = folder + "/scripts/start-sidecar.sh"_L1;
        // With an empty folder the path would start at the root of the file system, hence the
        // first check.
        if (!folder.isEmpty() && QFileInfo::exists(script))
            return script;
    }
    return {};
}

// `PATH` is always replaced by the longer search path. The other three keep the value they have
// and are filled in only if they are missing.
QProcessEnvironment LocalTools::loginEnvironment()
{
    const QString home = Platform::current().folders.home;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"PATH"_s, searchPath().join(u':'));
    environment.insert(u"HOME"_s, environment.value(u"HOME"_s, home));
    environment.insert(u"USER"_s, environment.value(u"USER"_s, QFileInfo(home).owner()));
    environment.insert(u"LANG"_s, environment.value(u"LANG"_s, u"en_US.UTF-8"_s));
    return environment;
}

/// The id and the arguments of each of the user's llama-servers on that port.
static QList<std::pair<int, QStringList>> llamaServers(int port)
{
    Processes &processes = *Platform::current().processes;
    QList<std::pair<int, QStringList>> servers;
    for (const int id : processes.all()) {
        // A process whose arguments can't be read counts as having none and is skipped below.
        const QStringList arguments = processes.arguments(id).value_or(QStringList());
        const qsizetype option = arguments.indexOf("--port"_L1);
        // The port must be a word of its own: "--port 8080" matches, "--port=8080" doesn't. If
        // "--port" is the last word, `value` gives an empty text, which matches no port.
        if (option < 0 || arguments.value(option + 1) != QString::number(port))
            continue;
        // The second word names the server if a script runs it: "/bin/sh /usr/local/bin/llama-server".
        const bool isServer = std::ranges::any_of(arguments.mid(0, 2), [](const QString &word) {
            return Paths::lastComponent(word).startsWith("llama-server"_L1);
        });
        // Processes of other users are left out, even if they are llama-servers on this port.
        if (const auto status = processes.status(id); isServer && status && status->user == getuid())
            servers.append({id, arguments});
    }
    return servers;
}

bool LocalTools::terminateLlamaServers(int port)
{
    bool hasAskedAny = false;
    for (const auto &[id, arguments] : llamaServers(port))
        hasAskedAny |= Platform::current().processes->terminate(id);
    return hasAskedAny;
}

// Makes room on the port for a new server, unless one there already serves the model. The model is
// recognised by its path, which must be an argument of its own and spelled the same.
LocalTools::EarlierServer LocalTools::endEarlierServer(int port, const QString &modelPath)
{
    EarlierServer found = EarlierServer::None;
    for (const auto &[id, arguments] : llamaServers(port)) {
        if (arguments.contains(modelPath))
            return EarlierServer::ServesModel;
        // A server that the user has started by hand stays. `ModelServerCommand` uses these options in this order.
        const bool isFromEarlierRun =
            arguments.contains("--alias"_L1) && arguments.indexOf("--host"_L1) + 2 == arguments.indexOf("--port"_L1);
        // `Ending` makes the caller wait for the port, so it is reported only if a server could be
        // asked to end.
        if (isFromEarlierRun && Platform::current().processes->terminate(id))
            found = EarlierServer::Ending;
    }
    return found;
}

/*
 * Looks through the running applications for other copies of the program, has
 * ExtraBrillhavenPolicy report on them, and asks those that must go to end. Both the scan and the
 * quitting start from runningPeers, which takes a fresh list each time.
 */
#include "App/Copies/ExtraBrillhavenProbe.h"

#include "App/Copies/ExtraBrillhavenPolicy.h"
#include "Platform/BrillhavenIdentity.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"

#include <QCoreApplication>
#include <QFileInfo>

using namespace Qt::StringLiterals;

// Expects a normalised path. A copy in /Applications is spared, and so is one without a path.
// Builds go even if the report lacks them, for instance when started after the scan; a copy in the
// user's Applications or elsewhere, such as ~/Downloads/Brillhaven.app, goes only if the report
// lists it.
static bool shouldQuit(const QString &path, const ExtraCopyReport &report, const QString &home)
{
    const InstallPathKind kind = InstallPathPolicy::kind(path, home);
    if (path.isEmpty() || kind == InstallPathKind::PreferredApplications)
        return false;
    const bool isBuild = kind != InstallPathKind::UserApplications && kind != InstallPathKind::OtherApp;
    return isBuild || std::ranges::any_of(report.extras, [&](const ExtraBrillhavenCopy &extra) {
               return InstallPathPolicy::isSamePath(extra.path, path);
           });
}

ExtraCopyReport ExtraBrillhavenProbe::scan()
{
    const Platform &platform = Platform::current();
    const QString &home = platform.folders.home;
    // No paths on disk are passed, so every extra in this report comes from a running process.
    return ExtraBrillhavenPolicy::report(platform.bundle.path, {}, runningPeerPaths(), home,
                                         [](const QString &path) { return QFileInfo::exists(path); });
}

bool ExtraBrillhavenProbe::looksLikeBrillhaven(const RunningApplication &application)
{
    if (BrillhavenIdentity::isCanonicalBundleID(application.bundleIdentifier))
        return true;
    const QString path = pathOf(application);
    // Comes before the looser tests on path and name, so that an Apple process which happens to
    // match them is not taken for a copy.
    if (application.bundleIdentifier.startsWith("com.apple."_L1) || path.startsWith("/System/"_L1))
        return false;
    return path.contains("Brillhaven.app"_L1) || path.endsWith("/Brillhaven"_L1)
        || application.name.contains("brillhaven"_L1, Qt::CaseInsensitive);
}

QString ExtraBrillhavenProbe::pathOf(const RunningApplication &application)
{
    return application.bundlePath.isEmpty() ? application.executable : application.bundlePath;
}

QList<RunningApplication> ExtraBrillhavenProbe::runningPeers()
{
    QList<RunningApplication> peers = Platform::current().applications->running();
    peers.removeIf([](const RunningApplication &application) {
        const bool hasEnded = application.pid <= 0; // a signal to such an id would reach all of the user's processes
        // This process would match as well, and quitExtras must not end its own caller.
        return hasEnded || application.pid == QCoreApplication::applicationPid() || !looksLikeBrillhaven(application);
    });
    return peers;
}

QStringList ExtraBrillhavenProbe::runningPeerPaths()
{
    QStringList paths;
    for (const RunningApplication &peer : runningPeers())
        paths << pathOf(peer);
    // A peer with neither bundle nor executable gives an empty path, which names no copy.
    paths.removeAll(QString());
    return paths;
}

// Counts the requests made, not the processes that have ended: a peer may still be running when
// this returns.
int ExtraBrillhavenProbe::quitExtras(const ExtraCopyReport &report)
{
    const Platform &platform = Platform::current();
    int count = 0;
    for (const RunningApplication &peer : runningPeers()) {
        const QString path = InstallPathPolicy::normalize(pathOf(peer));
        if (!shouldQuit(path, report, platform.folders.home))
            continue;
        log(u"[Brillhaven] quitting extra copy pid=%1 path=%2"_s.arg(peer.pid).arg(path));
        platform.processes->terminate(peer.pid);
        ++count;
    }
    return count;
}

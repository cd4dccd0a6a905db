#include "App/Copies/ExtraBrillhavenProbe.h"

#include "Platform/BrillhavenIdentity.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

static bool shouldQuit(const QString &path, const ExtraCopyReport &report, const QString &home)
{
    const InstallPathKind kind = InstallPathPolicy::kind(path, home);
    if (path.isEmpty() || kind == InstallPathKind::PreferredApplications)
        return false;
    const bool isBuild = kind != InstallPathKind::UserApplications && kind != InstallPathKind::OtherApp;
    return isBuild || std::ranges::any_of(report.extras, [&](const QString &extra) {
               return InstallPathPolicy::isSamePath(extra, path);
           });
}

ExtraCopyReport ExtraBrillhavenProbe::scan()
{
    const Platform &platform = Platform::current();
    const QString &self = platform.bundle.path;
    QStringList extras;
    for (const RunningApplication &peer : runningPeers()) {
        const QString path = InstallPathPolicy::normalize(pathOf(peer));
        if (!path.isEmpty() && !InstallPathPolicy::isSamePath(path, self)
            && !InstallPathPolicy::isSamePath(path, InstallPathPolicy::preferredPath))
            extras << path;
    }
    extras.removeDuplicates();
    extras.sort();
    return {InstallPathPolicy::normalize(self), InstallPathPolicy::kind(self, platform.folders.home), extras};
}

bool ExtraBrillhavenProbe::looksLikeBrillhaven(const RunningApplication &application)
{
    if (BrillhavenIdentity::isCanonicalBundleID(application.bundleIdentifier))
        return true;
    const QString path = pathOf(application);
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
        return hasEnded || application.pid == QCoreApplication::applicationPid() || !looksLikeBrillhaven(application);
    });
    return peers;
}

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

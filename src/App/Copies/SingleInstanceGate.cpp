/*
 * Decides at launch whether this process may go on or should give way to a copy that already runs.
 * A file lock settles it, except that the copy in /Applications first asks other copies to quit
 * and then tries the lock again. The process that gives way brings another copy to the front.
 */
#include "App/Copies/SingleInstanceGate.h"

#include "App/Copies/ExtraBrillhavenProbe.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileLock.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// A type of its own that needs no arguments, so that shared can be asked for this lock by type.
struct InstanceLock : FileLock
{
    InstanceLock() : FileLock(Platform::current().folders.dotFolder() + "/brillhaven.lock"_L1) {}
};

} // namespace

static bool isPreferred(const QString &path)
{
    return InstallPathPolicy::kind(path, Platform::current().folders.home) == InstallPathKind::PreferredApplications;
}

/// Only the preferred copy quits others. True if it has asked any.
static bool terminatePoisonPeersIfPreferred()
{
    if (!isPreferred(Platform::current().bundle.path))
        return false;
    const ExtraCopyReport report = ExtraBrillhavenProbe::scan();
    return !report.runningExtras().isEmpty() && ExtraBrillhavenProbe::quitExtras(report) > 0;
}

static bool claimPreferredOverPoisonPeers(FileLock &lock)
{
    // The lock is tried again only if a peer was asked to quit, and the 300 ms give it time to let
    // go.
    return terminatePoisonPeersIfPreferred() && lock.take(300ms) == FileLock::Outcome::Taken;
}

static void adopt(FileLock &lock)
{
    const qint64 pid = QCoreApplication::applicationPid();
    lock.replaceContent(QByteArray::number(pid) + '\n');
    // Holding the lock does not prove that no other copy runs, so the preferred copy asks them to
    // quit here too.
    terminatePoisonPeersIfPreferred();
    log(u"[Brillhaven] single-instance: acquired lock pid=%1"_s.arg(pid));
}

static void activatePreferredOrExisting()
{
    const QList<RunningApplication> peers = ExtraBrillhavenProbe::runningPeers();
    if (peers.isEmpty())
        return;
    // Each peer is turned into its path before the test. If none is in /Applications, the first
    // peer is brought forward.
    const auto preferred = std::ranges::find_if(peers, isPreferred, ExtraBrillhavenProbe::pathOf);
    Platform::current().applications->activate(preferred != peers.end() ? preferred->pid : peers.first().pid);
}

// True means that this process may go on. If the lock file cannot be opened, it does so without a
// lock as long as there are no peers; with peers it must win the lock on the second try or give
// way.
bool SingleInstanceGate::acquireOrHandoff()
{
    FileLock &lock = Platform::current().shared<InstanceLock>();
    const FileLock::Outcome outcome = lock.take();
    if (outcome == FileLock::Outcome::NotOpened) {
        log("[Brillhaven] single-instance: could not open lock file at "_L1 + lock.path());
        if (ExtraBrillhavenProbe::runningPeers().isEmpty())
            return true;
    }
    if (outcome == FileLock::Outcome::Taken || claimPreferredOverPoisonPeers(lock)) {
        adopt(lock);
        return true;
    }
    if (outcome == FileLock::Outcome::HeldElsewhere)
        log(u"[Brillhaven] single-instance: another Brillhaven holds the lock — preferring /Applications if it is running");
    activatePreferredOrExisting();
    return false;
}

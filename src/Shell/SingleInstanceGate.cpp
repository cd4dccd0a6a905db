#include "Shell/SingleInstanceGate.h"

#include "Platform/Facilities/Alerts.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileLock.h"
#include "Platform/Storage/Files.h"

#include <QCoreApplication>
#include <QCoroTask>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto firstPatience = 200ms; ///< how long the first try waits for the lock; each next one twice as long
constexpr auto endingTime = 12s; ///< longer than a copy that hangs at its end is given

namespace {

struct InstanceLock : FileLock
{
    InstanceLock() : FileLock(Platform::current().folders.dotFolder() + "/brillhaven.lock"_L1) {}
};

} // namespace

static void adopt(FileLock &lock)
{
    const qint64 pid = QCoreApplication::applicationPid();
    lock.replaceContent(QByteArray::number(pid) + '\n');
    log(u"[Brillhaven] single-instance: acquired lock pid=%1"_s.arg(pid));
}

static QList<RunningApplication> otherCopies()
{
    const Platform &platform = Platform::current();
    QList<RunningApplication> copies = platform.applications->running();
    copies.removeIf([&platform](const RunningApplication &application) {
        return application.pid == QCoreApplication::applicationPid()
            || application.bundleIdentifier != platform.bundle.identifier;
    });
    return copies;
}

/// False if none answers. A copy that waits for the lock itself doesn't.
static bool activateAnother()
{
    return std::ranges::any_of(otherCopies(), [](const RunningApplication &copy) {
        return Platform::current().applications->activate(copy.pid);
    });
}

static void sayThatTheOtherHangs(const QString &lockFile)
{
    const QString pid = Files::tail(lockFile, 20).value_or(QString()).trimmed();
    const QString way =
        u"End its process, then start Brillhaven again"_s + (pid.isEmpty() ? u"."_s : ": kill -9 "_L1 + pid);
    log("[Brillhaven] single-instance: the running copy does not answer. "_L1 + way);
    const Alert alert{u"Brillhaven runs already, but does not answer"_s, way, {u"OK"_s}, Alert::Warning};
    QCoro::waitFor(Platform::current().alerts->ask(alert));
}

bool SingleInstanceGate::acquireOrHandoff()
{
    FileLock &lock = Platform::current().shared<InstanceLock>();
    const FileLock::Outcome outcome = lock.take();
    if (outcome == FileLock::Outcome::NotOpened) {
        log("[Brillhaven] single-instance: could not open lock file at "_L1 + lock.path());
        if (otherCopies().isEmpty())
            return true;
    }
    if (outcome == FileLock::Outcome::Taken) {
        adopt(lock);
        return true;
    }
    for (auto patience = firstPatience; patience < endingTime; patience *= 2) {
        if (activateAnother()) // not at the first try if that copy is still starting, as after a double click
            return false;
        if (lock.take(patience) == FileLock::Outcome::Taken) { // the other copy has ended
            adopt(lock);
            return true;
        }
    }
    sayThatTheOtherHangs(lock.path());
    return false;
}

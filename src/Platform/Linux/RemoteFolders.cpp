/*
 * Keeps callers from getting stuck on network mounts whose server is gone. A path is first matched
 * to its mount without touching that mount, then the work runs in a thread of its own while the
 * caller waits for a limited time. Slow mounts are remembered, and further work on them is refused
 * at once. One shared object holds all this behind a lock; two atomics let callers skip the lock
 * while no remote mount is known.
 */
#include "Platform/Storage/RemoteFolders.h"

#include "Platform/Log.h"

#include <QByteArrayList>
#include <QDir>
#include <QFile>
#include <QHash>
#include <QThreadPool>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <climits>
#include <condition_variable>
#include <mutex>

#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using Time = std::chrono::steady_clock::time_point;

constexpr auto listTime = 5s; // then the list of mounts is read again
// How long a caller waits, and also the age at which a look counts as hanging.
constexpr auto patience = 1s;
constexpr auto avoidedTime = 10s; // a mount that was slow is left alone for so long after its answer

// Without the test for the slash, "/mnt/nasty" would lie within "/mnt/nas". The folder must not
// end with a slash itself.
static bool isWithin(const QByteArray &path, const QByteArray &folder)
{
    return path.startsWith(folder) && (path.size() == folder.size() || path[folder.size()] == '/');
}

/// The mounts that lie on other machines, but not one that holds the home folder: if that is gone, nothing works
/// anyway.
static QByteArrayList remoteMounts()
{
    // Compared as beginnings: "nfs" covers "nfs4" too, and "fuse" covers "fuse.sshfs".
    static constexpr std::array types{"nfs", "cifs", "smb", "9p", "afs", "ceph", "fuse", "autofs", "ncp", "coda"};
    QFile table(u"/proc/self/mountinfo"_s);
    if (!table.open(QIODevice::ReadOnly))
        return {};
    const QByteArray home = QFile::encodeName(QDir::homePath());
    QByteArrayList mounts;
    for (const QByteArray &line : table.readAll().split('\n')) {
        // The number of fields before the dash varies, so the type is looked for behind it.
        const qsizetype facts = line.indexOf(" - ");
        const QByteArray type = facts < 0 ? QByteArray() : line.sliced(facts + 3);
        if (std::ranges::none_of(types, [&](const char *remote) { return type.startsWith(remote); })
            || type.startsWith("fuseblk")) // a local disk
            continue;
        QByteArray point = line.split(' ').value(4);
        // The backslash comes last. Otherwise `\134040`, a backslash followed by "040", would
        // first become `\040` and then a blank.
        point.replace("\\040", " ").replace("\\011", "\t").replace("\\012", "\n").replace("\\134", "\\");
        if (point.size() > 1 && !isWithin(home, point) && !mounts.contains(point))
            mounts << point;
    }
    return mounts;
}

namespace {

class Mounts
{
public:
    QByteArray mountOf(const QString &path);
    bool run(const QByteArray &mount, std::function<void()> work);
    bool anyHangs();

private:
    struct State
    {
        QHash<quint64, Time> looks; ///< the start of each look that is under way
        Time avoidedUntil;

        bool hangs() const;
    };

    void refresh();
    QByteArray followLinks(QByteArray path) const;

    // These two are atomic because `mountOf` reads them before it takes the lock.
    std::atomic<Time> m_readAt = Time();
    std::atomic_bool m_hasAny = false;

    std::mutex m_guard;
    std::condition_variable m_hasEnded;
    QByteArrayList m_points;
    // What `followLinks` found for a folder, empty for a local one. Cleared with each new list of
    // mounts.
    QHash<QByteArray, QByteArray> m_mountOfFolder;
    QHash<QByteArray, State> m_states;
    quint64 m_latestLook = 0;
    QThreadPool m_threads;
};

} // namespace

static Time now()
{
    return std::chrono::steady_clock::now();
}

/// Is never destroyed: a thread may still wait for a mount.
static Mounts &mounts()
{
    static Mounts &mounts = *new Mounts;
    return mounts;
}

/// Wants the guard to be locked.
void Mounts::refresh()
{
    // `Time()` means that nothing was read yet. It needs its own test, since the steady clock may
    // start near zero and the first reading would then be put off.
    if (now() < m_readAt.load() + listTime && m_readAt.load() != Time())
        return;
    // A hanging look keeps its thread, so a small pool could be used up by one dead mount.
    m_threads.setMaxThreadCount(256);
    m_points = remoteMounts();
    m_mountOfFolder.clear();
    m_hasAny = !m_points.isEmpty();
    m_readAt = now();
}

/// The mount to which the path leads, if any. Links are read one by one: asked for the final target, the system would
/// enter the mount, and wait if that is gone.
QByteArray Mounts::followLinks(QByteArray path) const
{
    // The limit ends links that lead in a circle.
    for (int links = 0; links < 40; ++links) {
        // Comes before any `readlink`, so no part of a path inside a mount is ever touched.
        for (const QByteArray &point : m_points) {
            if (isWithin(path, point))
                return point;
        }
        char target[PATH_MAX];
        ssize_t size = -1;
        qsizetype end = 0;
        // Tries "/a", then "/a/b", then "/a/b/c", up to the first that is a link.
        while (size < 0 && end < path.size()) {
            end = path.indexOf('/', end + 1);
            end = end < 0 ? path.size() : end;
            size = ::readlink(path.first(end).constData(), target, sizeof target);
        }
        if (size < 0)
            return {};
        const QByteArray link(target, size), rest = path.sliced(end);
        // A relative target starts at the link's folder: if "/home/me/nas" leads to "../data",
        // then "/home/me/nas/x" becomes "/home/data/x".
        const QByteArray start = link.startsWith('/') ? QByteArray() : path.first(path.lastIndexOf('/', end - 1) + 1);
        path = QFile::encodeName(QDir::cleanPath(QFile::decodeName(start + link + rest)));
    }
    return {};
}

QByteArray Mounts::mountOf(const QString &name)
{
    if (!m_hasAny && now() < m_readAt.load() + listTime)
        return {};
    const std::scoped_lock lock(m_guard);
    refresh();
    if (m_points.isEmpty())
        return {};
    const QByteArray path = QFile::encodeName(name);
    const QByteArray folder = path.first(std::max<qsizetype>(0, path.lastIndexOf('/')));
    // Many files of one folder thus cost a single walk along its links.
    auto known = m_mountOfFolder.constFind(folder);
    if (known == m_mountOfFolder.cend())
        known = m_mountOfFolder.insert(folder, followLinks(folder));
    char ignored;
    // In a local folder the last part may itself be a mount or a link. The order matters: a mount
    // point is recognised from the list, and `readlink` isn't asked about it. One byte is enough
    // to tell a link.
    const bool mayLead = known->isEmpty() && (m_points.contains(path) || ::readlink(path.constData(), &ignored, 1) > 0);
    return mayLead ? followLinks(path) : *known;
}

bool Mounts::State::hangs() const
{
    return now() < avoidedUntil || std::ranges::any_of(looks, [](Time start) { return now() > start + patience; });
}

// False if the mount hangs already or the work takes longer than `patience`. In the second case
// the work goes on after the return, so it must own what it uses.
bool Mounts::run(const QByteArray &mount, std::function<void()> work)
{
    std::unique_lock lock(m_guard);
    if (m_states[mount].hangs())
        return false;
    const quint64 id = ++m_latestLook;
    m_states[mount].looks.insert(id, now());
    m_threads.start([this, mount, id, work = std::move(work)] {
        work();
        const std::scoped_lock ended(m_guard);
        // Looked up anew, since the hash may have moved its elements while the lock was open.
        State &state = m_states[mount];
        // A look of 3 s makes the mount count as hanging from second 1 to second 13.
        if (now() > state.looks.take(id) + patience)
            state.avoidedUntil = now() + avoidedTime;
        m_hasEnded.notify_all();
    });
    // The lock is open during the wait, so the thread can report its end. Several callers may wait
    // here, each for its own number.
    if (m_hasEnded.wait_for(lock, patience, [&] { return !m_states[mount].looks.contains(id); }))
        return true;
    log(u"[Files] a network folder doesn't answer"_s);
    return false;
}

bool Mounts::anyHangs()
{
    const std::scoped_lock lock(m_guard);
    return std::ranges::any_of(m_states, &State::hangs);
}

QByteArray RemoteFolders::mountOf(const QString &path)
{
    return mounts().mountOf(path);
}

bool RemoteFolders::run(const QByteArray &mount, std::function<void()> work)
{
    return mounts().run(mount, std::move(work));
}

bool RemoteFolders::anyHangs()
{
    return mounts().anyHangs();
}

// Tells whether an answer came, not whether the path exists. The path is captured as a copy,
// because a late look may outlast this call.
bool RemoteFolders::answer(const QString &path)
{
    return look(path, [path] { return QFile::exists(path); }).has_value();
}

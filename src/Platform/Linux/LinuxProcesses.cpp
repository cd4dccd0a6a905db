/*
 * Answers questions about running processes from their folders in /proc, and signals them with
 * kill(). Static helpers read a file or a link there, and the methods parse what these return. A
 * process may end between two reads, so a missing file or link becomes an empty or absent answer.
 * Nothing is kept between calls, and since the system reuses ids, an id alone does not prove that
 * it is still the same process.
 */
#include "Platform/Linux/LinuxProcesses.h"

#include "Platform/Linux/Terminals/TerminalSeat.h"

#include <QFile>
#include <QStringDecoder>

#include <array>
#include <cerrno>
#include <charconv>
#include <chrono>
#include <climits>
#include <csignal>
#include <ctime>
#include <filesystem>

#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

static std::string place(int id, const char *file)
{
    return "/proc/" + std::to_string(id) + '/' + file;
}

static QByteArray content(int id, const char *name)
{
    QFile file(QString::fromStdString(place(id, name)));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

static QString target(int id, const char *link)
{
    std::array<char, PATH_MAX> buffer;
    const ssize_t length = readlink(place(id, link).c_str(), buffer.data(), buffer.size());
    // readlink() gives -1 on failure, which here becomes an empty path. It writes no closing zero,
    // so the length must be passed on.
    QString path = QString::fromUtf8(buffer.data(), std::max<ssize_t>(length, 0));
    if (path.endsWith(" (deleted)"_L1)) // a program that was updated or removed while it runs
        path.chop(10);
    return path;
}

static QDateTime startedAt(quint64 ticks)
{
    using namespace std::chrono;
    timespec sinceBoot{};
    // This clock also counts the time asleep, as the kernel's start ticks do.
    clock_gettime(CLOCK_BOOTTIME, &sinceBoot);
    const auto boot = system_clock::now() - seconds(sinceBoot.tv_sec) - nanoseconds(sinceBoot.tv_nsec);
    // Multiplied before it is divided, to keep the fraction: 12345 ticks at 100 a second are
    // 123450 ms.
    const milliseconds afterBoot(ticks * 1000 / quint64(sysconf(_SC_CLK_TCK)));
    // Rounded, so that asking twice gives the same time.
    const milliseconds start = round<duration<qint64, std::centi>>(boot.time_since_epoch()) + afterBoot;
    return QDateTime::fromMSecsSinceEpoch(start.count(), Qt::UTC);
}

QList<int> LinuxProcesses::all() const
{
    QList<int> ids;
    std::error_code failure;
    std::filesystem::directory_iterator entry("/proc", failure);
    for (; !failure && entry != end(entry); entry.increment(failure)) {
        const std::string &path = entry->path().native();
        const char *last = path.data() + path.size();
        int id = 0;
        // sizeof counts the closing zero and so skips the slash after "/proc". Only a name that is
        // a number to its end counts: "123" does, "self" does not.
        if (std::from_chars(path.data() + sizeof "/proc", last, id).ptr == last)
            ids << id;
    }
    return ids;
}

QString LinuxProcesses::executable(int id) const
{
    return target(id, "exe");
}

std::optional<QStringList> LinuxProcesses::arguments(int id) const
{
    QByteArray line = content(id, "cmdline");
    // Kernel threads and zombies have an empty command line.
    if (line.isEmpty())
        return {};
    while (line.endsWith('\0')) // a program that renames itself fills the rest with zeros
        line.chop(1);
    const QList<QByteArray> parts = line.split('\0');
    if (parts.size() > 255)
        return {};
    QStringList arguments;
    for (const QByteArray &part : parts) {
        if (part.isEmpty())
            continue;
        QStringDecoder decode(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
        const QString argument = decode(part);
        // An argument that isn't valid UTF-8 becomes a null string and so keeps its place, while
        // empty ones are dropped.
        arguments << (decode.hasError() ? QString() : argument);
    }
    return arguments;
}

QString LinuxProcesses::folder(int id) const
{
    return target(id, "cwd");
}

std::optional<QProcessEnvironment> LinuxProcesses::environment(int id, const QStringList &names) const
{
    struct stat folder{};
    if (stat(place(id, "").c_str(), &folder) != 0 || folder.st_uid != geteuid())
        return {};
    // These are the variables the process was started with, not its later changes.
    const QByteArray entries = content(id, "environ");
    if (entries.isEmpty())
        return {};
    QProcessEnvironment found;
    for (const QByteArray &entry : entries.split('\0')) {
        const QString name = QString::fromUtf8(entry.left(entry.indexOf('=')));
        if (names.contains(name))
            found.insert(name, QString::fromUtf8(entry.mid(entry.indexOf('=') + 1)));
    }
    return found;
}

std::optional<Processes::Status> LinuxProcesses::status(int id) const
{
    const QByteArray line = content(id, "stat");
    const qsizetype nameEnd = line.lastIndexOf(')'); // the name may hold spaces and brackets
    // After "42 (my app) " the fields count from 0: that is the state, 1 the parent and 19 the
    // start in ticks since boot.
    const QList<QByteArray> fields = line.mid(nameEnd + 2).split(' ');
    struct stat folder{}; // the files in it belong to root if the process may not be traced
    if (nameEnd < 0 || fields.size() < 20 || stat(place(id, "").c_str(), &folder) != 0)
        return {};
    const quint64 startTicks = fields[19].toULongLong();
    return Status{.parent = fields[1].toInt(),
                  .user = folder.st_uid,
                  .isZombie = fields[0] == "Z",
                  .startTicks = startTicks,
                  .startedAt = startedAt(startTicks)};
}

bool LinuxProcesses::isAlive(int id) const
{
    // EPERM means that the process exists but may not be signalled. A zombie counts as alive too.
    return id > 0 && (kill(id, 0) == 0 || errno == EPERM);
}

bool LinuxProcesses::showsTerminal(int id) const
{
    // Goes the other way round: each process is asked for its terminal's host until one names this
    // id.
    return std::ranges::any_of(all(), [id](int each) {
        const auto seat = TerminalSeat::of({each});
        return seat && seat->hostPid == id;
    });
}

bool LinuxProcesses::terminate(int id)
{
    // True means that the signal was sent, not that the process has ended.
    return id > 0 && kill(id, SIGTERM) == 0; // lower ids stand for whole groups of processes
}

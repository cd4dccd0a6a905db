/*
 * Finds out from /proc which terminal a process sits at and which program shows it. `of` takes a
 * snapshot: the device from the process, the host from the parent of its session's leader.
 * `standing` later reads /proc again and compares, so a seat gone stale shows as ended, without
 * terminal, suspended or in the hands of a shell. Both go through `statOf`, which gives nothing
 * for a dead process as well as for a reused id.
 */
#include "Platform/Linux/Terminals/TerminalSeat.h"

#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"

#include <sys/sysmacros.h>

using namespace Qt::StringLiterals;

// `of` accepts this major number only, so the minor number alone is enough to name the file in
// `devicePath`.
constexpr unsigned pseudoTerminalMajor = 136;

namespace {

struct Stat
{
    QString name;
    char state;
    int parent, group, session;
    dev_t device;
    int foregroundGroup;
    quint64 startTicks;
};

} // namespace

static QByteArray content(int pid, QStringView file)
{
    return Files::read(u"/proc/%1/%2"_s.arg(QString::number(pid), file)).value_or(QByteArray());
}

static std::optional<Stat> statOf(TerminalProcess process)
{
    const QByteArray line = content(process.pid, u"stat");
    // The name stands in parentheses and may itself hold spaces and parentheses, so the last one
    // counts: `7 (a) b) S 1` gives the name `a) b`, and the fields begin at `S`.
    const qsizetype nameStart = line.indexOf('(') + 1, nameEnd = line.lastIndexOf(')');
    const QList<QByteArray> fields = line.mid(nameEnd + 2).split(' ');
    // A file that can't be read gives an empty line, which ends here.
    if (nameEnd < 0 || fields.size() < 20)
        return {};
    // `fields[0]` is the third field of the file, so `fields[19]` is the 22nd, the start time. The
    // device is printed as a signed number; the step through unsigned keeps a negative one from
    // filling the upper half of `dev_t` with ones.
    const Stat stat{.name = QString::fromUtf8(line.mid(nameStart, nameEnd - nameStart)),
                    .state = fields[0].at(0),
                    .parent = fields[1].toInt(),
                    .group = fields[2].toInt(),
                    .session = fields[3].toInt(),
                    .device = dev_t(unsigned(fields[4].toInt())),
                    .foregroundGroup = fields[5].toInt(),
                    .startTicks = fields[19].toULongLong()};
    // Start ticks of 0 accept whichever process has the id; otherwise a difference means that the
    // id was reused.
    const bool isAnother = process.startTicks != 0 && process.startTicks != stat.startTicks;
    return isAnother || stat.state == 'Z' || stat.state == 'X' ? std::nullopt : std::optional(stat);
}

static QString programName(int pid)
{
    const QString executable = LinuxProcesses().executable(pid);
    // The kernel cuts the name in stat to 15 bytes, so it only stands in where the executable is
    // unknown.
    return executable.isEmpty() ? statOf({pid}).value_or(Stat()).name : Paths::lastComponent(executable);
}

static TerminalSeat::Host hostNamed(const QString &name)
{
    using enum TerminalSeat::Host;
    static constexpr std::pair<QStringView, TerminalSeat::Host> hosts[] = {
        {u"xterm", Xterm}, {u"gnome-terminal", Gnome}, {u"konsole", Konsole}, {u"xfce4-terminal", Xfce},
        {u"kitty", Kitty}, {u"alacritty", Alacritty},  {u"tmux", Tmux}};
    for (const auto &[beginning, host] : hosts) {
        // The beginning is enough, so that `gnome-terminal-server` counts as Gnome.
        if (name.startsWith(beginning))
            return host;
    }
    return Other;
}

Result<TerminalSeat, Listening> TerminalSeat::of(TerminalProcess process)
{
    const auto stat = statOf(process);
    if (!stat)
        return Listening::Ended;
    const auto leader = statOf({stat->session});
    if (!leader || major(stat->device) != pseudoTerminalMajor)
        return Listening::NoTerminal;
    const QString hostName = programName(leader->parent);
    // Keeps the start time just read, even if the caller gave 0, so that `standing` can tell a
    // later process with the same id apart.
    return TerminalSeat{.process = {process.pid, stat->startTicks},
                        .device = stat->device,
                        .leader = stat->session,
                        .hostPid = leader->parent,
                        .hostName = hostName,
                        .host = hostNamed(hostName)};
}

Listening TerminalSeat::standing() const
{
    const auto stat = statOf(process);
    if (!stat)
        return Listening::Ended;
    if (stat->device != device)
        return Listening::NoTerminal;
    // Outside the foreground group the keys would go to another job of the same terminal.
    if (stat->state == 'T' || stat->state == 't' || stat->group != stat->foregroundGroup)
        return Listening::Suspended;
    // A shell at its prompt takes single keys too. Started by `exec`, it even has the id and start time of the agent.
    const bool isShell = Text::isAmong(program().section(u'-', 0, 0),
                                       {u"sh", u"bash", u"dash", u"ash", u"busybox", u"zsh", u"fish", u"ksh", u"ksh93",
                                        u"mksh", u"csh", u"tcsh", u"nu", u"elvish", u"pwsh"});
    // The name counted only up to its first hyphen, so `bash-static` is a shell as well.
    return isShell ? Listening::Shell : Listening::Yes;
}

QString TerminalSeat::program() const
{
    return programName(process.pid);
}

QString TerminalSeat::devicePath() const
{
    return u"/dev/pts/%1"_s.arg(minor(device));
}

QString TerminalSeat::variable(const QByteArray &name) const
{
    // The process's own environment wins; that of the session's leader fills in what is missing
    // there.
    for (const int pid : {process.pid, leader}) {
        for (const QByteArray &entry : content(pid, u"environ").split('\0')) {
            // With the `=` included, `TERM` does not match an entry `TERMINAL=x`.
            if (entry.startsWith(QByteArray(name + '=')))
                return QString::fromUtf8(entry.mid(name.size() + 1));
        }
    }
    return {};
}

// A known host stands alone. For any other, parents that run the same program are added, nearest
// first: if 300 and its parent 200 are both `app` and a shell started 200, the result is 300, 200.
QList<int> TerminalSeat::hostFamily() const
{
    QList<int> family{hostPid};
    while (host == Host::Other) {
        const int parent = statOf({family.last()}).value_or(Stat()).parent;
        // A parent that can't be read counts as 0 and ends the climb, as process 1 does.
        if (parent <= 1 || programName(parent) != hostName)
            break;
        family << parent;
    }
    return family;
}

#pragma once

#include "Platform/Facilities/Terminals.h"

#include <sys/types.h>

/// Where a process sits: its terminal device, and the program at the other end of that.
struct TerminalSeat
{
    enum class Host { Other, Xterm, Gnome, Konsole, Xfce, Kitty, Alacritty, Tmux };

    TerminalProcess process; ///< with its start ticks
    dev_t device = 0;
    int leader = 0; ///< the first process in the terminal, mostly a shell
    int hostPid = 0;
    QString hostName;
    Host host = Host::Other;

    /// Fails with `Ended` or `NoTerminal`.
    static Result<TerminalSeat, Listening> of(TerminalProcess process);

    /// How the process stands now. `TerminalDevice::listening` also asks the device, and has the last word.
    Listening standing() const;
    QString program() const;
    QString devicePath() const;
    /// An environment variable as the process got it, or as the leader got it if the process hides its own.
    QString variable(const QByteArray &name) const;
    /// The host, then its parents as long as they are the same program, as an editor's helpers are.
    QList<int> hostFamily() const;
};

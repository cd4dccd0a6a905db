#pragma once

#include "Platform/Facilities/Terminals.h"

#include <sys/types.h>

/// Where a process sits: its terminal device, and the program at the other end of that.
struct TerminalSeat
{
    enum class Host { Other, Xterm, Gnome, Konsole, Xfce, Kitty, Alacritty, Tmux };

    TerminalProcess process; ///< with its start ticks
    dev_t device = 0;
    int leader = 0; ///< of its session
    int hostPid = 0;
    QString hostName;
    Host host = Host::Other;

    /// Fails with `Ended` or `NoTerminal`.
    static Result<TerminalSeat, Listening> of(TerminalProcess process);

    /// Looks afresh. It does not ask the device, so `TerminalDevice::listening` has the last word.
    Listening standing() const;
    QString program() const;
    QString devicePath() const;
    /// As the process got it, or its leader where the process hides its own.
    QString variable(const QByteArray &name) const;
    /// The host, then its parents as long as they are the same program, as an editor's helpers are.
    QList<int> hostFamily() const;
};

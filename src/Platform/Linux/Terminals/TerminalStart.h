#pragma once

#include "Platform/Facilities/Terminals.h"

#include <QStringList>

#include <functional>

/// A new terminal window that runs a script. Only the script's name is given as an argument: Konsole expands "$NAME" in
/// arguments.
class TerminalStart
{
public:
    /// Starts the user's terminal program, and does not wait for it.
    static Result<TerminalStart, TerminalNotOpened> run(const QString &commands);

    /// Commands that run `line` as if typed into the user's shell in `folder`, and leave a shell there.
    static QString asIfTyped(const QString &folder, const QString &line);

    /// The process that runs the script. If there is none in time, or before `isStopped`, the script will never run.
    /// Never on the main thread.
    std::optional<int> waitForProcess(const std::function<bool()> &isStopped) const;

private:
    QString m_script;
};

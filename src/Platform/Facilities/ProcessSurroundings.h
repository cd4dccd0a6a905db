#pragma once

#include <QSet>

#include <chrono>

/// `Processes` that also know what each is connected to. Safe from any thread.
class ProcessSurroundings
{
public:
    virtual ~ProcessSurroundings() = default;

    /// What it shows may be another machine: it has a connection that isn't one of the web, or runs a virtual one.
    virtual bool mayShowOtherMachine(int pid) const = 0;
    /// Through which it, or a process that it has started, has just sent something as small as a key.
    virtual QSet<QString> connectionsUsedWithin(int pid, std::chrono::milliseconds time) const = 0;
    /// A program runs in a terminal that this process shows.
    virtual bool showsTerminal(int pid) const = 0;
};

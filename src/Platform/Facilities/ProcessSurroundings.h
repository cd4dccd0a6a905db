#pragma once

/// `Processes` that also know who shows a terminal. Safe from any thread.
class ProcessSurroundings
{
public:
    virtual ~ProcessSurroundings() = default;

    /// A program runs in a terminal that this process shows.
    virtual bool showsTerminal(int pid) const = 0;
};

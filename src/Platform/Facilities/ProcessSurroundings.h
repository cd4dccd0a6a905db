#pragma once

/// `Processes` that also know which of them are terminal programs. Safe from any thread.
class ProcessSurroundings
{
public:
    virtual ~ProcessSurroundings() = default;

    /// This process shows a terminal in which some program runs.
    virtual bool showsTerminal(int pid) const = 0;
};

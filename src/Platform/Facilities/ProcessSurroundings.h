#pragma once

#include <QtGlobal>

#include <optional>

/// `Processes` that also know who shows a terminal, and how much each writes. Safe from any thread.
class ProcessSurroundings
{
public:
    virtual ~ProcessSurroundings() = default;

    /// A program runs in a terminal that this process shows.
    virtual bool showsTerminal(int pid) const = 0;
    /// Since it began, to files and terminals.
    virtual std::optional<quint64> bytesWritten(int /*pid*/) const { return {}; }
};

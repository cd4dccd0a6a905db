#pragma once

#include <QProcessEnvironment>
#include <QStringList>

#include <optional>

/// `Processes` that also know the environment variables with which each process was started. Safe from any thread.
class ProcessEnvironments
{
public:
    virtual ~ProcessEnvironments() = default;

    /// Holds only the variables with these names; none at all for another user's process.
    virtual std::optional<QProcessEnvironment> environment(int pid, const QStringList &names) const = 0;
};

#pragma once

#include <QProcessEnvironment>
#include <QStringList>

#include <optional>

/// `Processes` that also know the variables with which each was started. Safe from any thread.
class ProcessEnvironments
{
public:
    virtual ~ProcessEnvironments() = default;

    /// Only those with these names; none at all for another user's process.
    virtual std::optional<QProcessEnvironment> environment(int pid, const QStringList &names) const = 0;
};

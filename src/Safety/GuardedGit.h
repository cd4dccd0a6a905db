#pragma once

#include "Platform/Children/ChildProcess.h"

#include <optional>

/// The one way to run git. A repository's settings can name programs (filters, diff drivers, hooks, a monitor, a
/// transport); git runs none of them here. Everything waits for git: not for the main thread.
class GuardedGit
{
public:
    static constexpr QStringView program = u"/usr/bin/git";

    /// None if the drivers of the folder's repository can't all be switched off: git must not run there.
    /// Without a folder nothing is asked, and there are none to switch off.
    static std::optional<GuardedGit> in(const QString &folder, const QProcessEnvironment &environment = {},
                                        std::chrono::milliseconds probeLimit = std::chrono::seconds(2),
                                        const std::stop_token &stop = {});

    /// `words` begin with the subcommand. Set a limit and run it with `ChildProcess`.
    ChildProcess::Command command(const QStringList &words) const;
    const QString &folder() const { return m_folder; }

private:
    GuardedGit(QString folder, QProcessEnvironment environment);

    QString m_folder;
    QProcessEnvironment m_environment;
    QStringList m_driverDisables;
};

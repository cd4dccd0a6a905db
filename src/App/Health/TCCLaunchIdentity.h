#pragma once

#include <QString>

#include <optional>

/// Whether this is another copy than at the last launch: permissions may still be bound to that one.
namespace TCCLaunchIdentity {

/// The first answer holds for the whole run.
bool recordCurrentLaunch(const QString &currentPath, const std::optional<QString> &currentTeamID);
/// False until a launch is recorded.
bool hasChanged();

} // namespace TCCLaunchIdentity

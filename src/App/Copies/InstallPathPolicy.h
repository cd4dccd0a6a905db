#pragma once

#include <QString>

enum class InstallPathKind {
    PreferredApplications,
    UserApplications,
    DistCopy,
    DerivedData,
    SwiftBuild,
    OtherApp,
    Unpackaged
};

/// Where a copy of the program lives. Permissions are granted to one copy at one path.
namespace InstallPathPolicy {

inline const QString preferredPath = QStringLiteral("/Applications/Brillhaven.app");

/// The bundle that a path lies in; without one, the path in its standard form.
QString normalize(const QString &path);
bool isSamePath(const QString &one, const QString &other);
InstallPathKind kind(const QString &path, const QString &home);

/// As texts name it: normalised, and the preferred one for an empty path.
QString shownPath(const QString &path);
QString requestingCopyLine(const QString &path);

} // namespace InstallPathPolicy

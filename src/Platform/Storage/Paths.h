#pragma once

#include <QString>

/// Paths as texts: nothing here looks at the disk.
namespace Paths {

/// "~" and "~/x" begin at `home`; "~x" stays.
QString expandingTilde(const QString &path, const QString &home);
/// A path within `home` begins with "~".
QString abbreviatingHome(const QString &path, const QString &home);

/// One form for each folder: "~" expanded, no empty or "." components, no "/" at the end, and in an absolute path no
/// "..". Links stay. An empty path stays empty.
QString standardized(const QString &path, const QString &home);

/// "/a/b/" gives "b", and "/" gives "/".
QString lastComponent(const QString &path);
/// "/a/b/" gives "/a"; "/a" and "/" give "/"; "a" gives nothing.
QString parent(const QString &path);

/// Whether `path` is `folder` or lies below it. Both must be in standardized form.
bool isWithin(QStringView path, QStringView folder);

} // namespace Paths

#pragma once

#include <QStringList>

#include <optional>

class ScanContext;

/// Which folders the Cursor editor has open.
namespace CursorWorkspaces {

std::optional<int> cursorMainPID(const ScanContext &scan);
/// Sorted, each once.
QStringList discoverOpenCursorWorkspacePaths(const ScanContext &scan, int mainPid);

/// The workspace that an extension host names on its command line; empty if it names none.
QString extensionHostName(const QString &path, const QStringList &arguments);
std::optional<QString> resolveCursorWorkspaceHint(const ScanContext &scan, const QString &hint);
std::optional<QString> fileURLToPath(const QString &url);

} // namespace CursorWorkspaces

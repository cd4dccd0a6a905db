#pragma once

#include <QFileInfo>
#include <QStringList>

#include <functional>
#include <limits>

/// Looks through folders in the order of the file system. What can't be read counts as empty.
namespace FolderWalk {

struct Limits
{
    int entries = std::numeric_limits<int>::max(); ///< files and folders alike
    int depth = std::numeric_limits<int>::max(); ///< a direct child of the root has depth 1
    bool includesHidden = false;
};

/// Calls `onEntry` for everything below `root`. Links to folders are not followed.
void visit(const QString &root, Limits limits, const std::function<void(const QFileInfo &)> &onEntry);

/// The names in one folder, hidden ones too.
QStringList names(const QString &folder);

} // namespace FolderWalk

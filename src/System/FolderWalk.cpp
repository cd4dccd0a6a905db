/*
 * Walks folders depth first and hands over each entry before what lies in it. All levels share one
 * `Limits` by reference, so `entries` is a budget for the whole walk and not for each folder.
 */
#include "System/FolderWalk.h"

#include <QDirIterator>

static constexpr QDir::Filters allVisible = QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot;

static void descend(const QString &folder, int depth, FolderWalk::Limits &left,
                    const std::function<void(const QFileInfo &)> &onEntry)
{
    QDirIterator entries(folder, left.includesHidden ? allVisible | QDir::Hidden : allVisible);
    while (left.entries > 0 && entries.hasNext()) {
        const QFileInfo entry = entries.nextFileInfo();
        --left.entries;
        onEntry(entry);
        // A link is reported but not entered, so links that form a circle can't trap the walk.
        // With a limit of 1 the root's children are reported and none is entered.
        if (depth < left.depth && !entry.isSymLink() && entry.isDir())
            descend(entry.filePath(), depth + 1, left, onEntry);
    }
}

void FolderWalk::visit(const QString &root, Limits limits, const std::function<void(const QFileInfo &)> &onEntry)
{
    descend(root, 1, limits, onEntry);
}

QStringList FolderWalk::names(const QString &folder)
{
    return QDir(folder).entryList(allVisible | QDir::Hidden, QDir::Unsorted);
}

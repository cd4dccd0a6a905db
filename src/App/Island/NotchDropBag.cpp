#include "App/Island/NotchDropBag.h"

#include "Platform/Storage/Paths.h"

#include <QFileInfo>
#include <QMimeDatabase>

#include <algorithm>

DroppedItem DroppedItem::ofPath(const QString &path, const QString &home)
{
    const QString expanded = Paths::expandingTilde(path, home);
    const QFileInfo file(expanded);
    DroppedItem item{.path = expanded, .name = Paths::lastComponent(expanded), .isDirectory = file.isDir()};
    // By the name alone: a look into the file could keep the panel waiting.
    if (file.exists())
        item.uti = QMimeDatabase().mimeTypeForFile(file, QMimeDatabase::MatchExtension).name();
    if (file.isFile())
        item.byteSize = file.size();
    return item;
}

void NotchDropBag::merge(const QStringList &paths, Replace replace, const QString &home, const QDateTime &now)
{
    if (replace == Replace::Yes)
        items.clear();
    for (const QString &path : paths) {
        const DroppedItem item = DroppedItem::ofPath(path, home);
        const bool isKnown = std::ranges::find(items, item.path, &DroppedItem::path) != items.end();
        if (!isKnown && QFileInfo::exists(item.path))
            items << item;
    }
    droppedAt = now;
}

#include "moc_NotchDropBag.cpp"

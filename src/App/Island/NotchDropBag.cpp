#include "App/Island/NotchDropBag.h"

#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"

#include <QMimeDatabase>

#include <algorithm>

DroppedItem DroppedItem::ofPath(const QString &path, const QString &home)
{
    const QString expanded = Paths::expandingTilde(path, home);
    const auto stamp = FileStamp::of(expanded); // doesn't wait for a network drive that is gone
    DroppedItem item{.path = expanded, .name = Paths::lastComponent(expanded), .isDirectory = stamp && stamp->isFolder};
    if (item.isDirectory) {
        item.uti = QStringLiteral("inode/directory");
    } else if (stamp) {
        // By the name alone: a look into the file could keep the panel waiting.
        item.uti = QMimeDatabase().mimeTypeForFile(expanded, QMimeDatabase::MatchExtension).name();
        item.byteSize = stamp->size;
    }
    return item;
}

void NotchDropBag::merge(const QStringList &paths, Replace replace, const QString &home, const QDateTime &now)
{
    if (replace == Replace::Yes)
        items.clear();
    for (const QString &path : paths) {
        const DroppedItem item = DroppedItem::ofPath(path, home);
        const bool isKnown = std::ranges::find(items, item.path, &DroppedItem::path) != items.end();
        if (!isKnown && item.uti) // only files that exist have a type
            items << item;
    }
    droppedAt = now;
}

#include "moc_NotchDropBag.cpp"

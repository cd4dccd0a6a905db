/*
 * Reads the desktop's XML list of opened files once from start to end and keeps the best match so
 * far, so the result stays empty if no entry fits.
 */
#include "Platform/Storage/RecentFiles.h"

#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Files.h"

#include <QDateTime>
#include <QUrl>
#include <QXmlStreamReader>

using namespace Qt::StringLiterals;

QString RecentFiles::latestNamed(const QString &name, const QString &home)
{
    constexpr qint64 largest = 8 << 20;
    const QString data = qEnvironmentVariable("XDG_DATA_HOME", home + "/.local/share"_L1);
    QXmlStreamReader list(Files::firstBytes(data + "/recently-used.xbel"_L1, largest));
    QString latest;
    QString openedAt; // in ISO 8601: the later time is the greater text
    // A parse error also ends the loop, so a list that breaks off still yields what was found
    // before.
    while (!list.atEnd()) {
        if (list.readNext() != QXmlStreamReader::StartElement || list.name() != "bookmark"_L1)
            continue;
        const QUrl address(list.attributes().value("href"_L1).toString());
        const QString time =
            std::max(list.attributes().value("visited"_L1), list.attributes().value("modified"_L1)).toString();
        if (address.fileName() != name || !address.isLocalFile() || time < openedAt)
            continue;
        const QString path = address.toLocalFile();
        // A deleted file leaves `openedAt` alone, so its newer entry can't hide an older one that
        // exists.
        if (const auto file = FileStamp::of(path); file && !file->isFolder) {
            latest = path;
            openedAt = time;
        }
    }
    return latest;
}

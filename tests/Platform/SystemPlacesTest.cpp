#include "Platform/Linux/SystemPlaces.h"

#include "Support.h"

#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>

TEST(SystemPlaces, temporaryFilesLieWhereOthersCannotRead)
{
    const QTemporaryDir place;
    const QByteArray before = qgetenv("TMPDIR");
    qputenv("TMPDIR", QFile::encodeName(place.path()));
    const auto isPrivate = [](const QString &folder) {
        return QFileInfo(folder).isDir() && !(QFile::permissions(folder) & 0x0077);
    };

    const QString usual = SystemPlaces::folders().temporary;
    EXPECT_TRUE(isPrivate(usual));
    EXPECT_EQ(SystemPlaces::folders().temporary, usual);

    QFile::setPermissions(usual, QFile::Permissions(0x7777)); // as if another user had made it first
    const QString other = SystemPlaces::folders().temporary;
    EXPECT_TRUE(isPrivate(other));
    EXPECT_EQ(QFileInfo(other).path(), place.path());

    before.isNull() ? qunsetenv("TMPDIR") : qputenv("TMPDIR", before);
}

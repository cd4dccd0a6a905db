#include "Platform/Storage/FileLock.h"

#include "Support.h"

#include <QFile>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

TEST(FileLock, nobodyElseCanOpenItsFile)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"lock"_s);
    QFile former(path);
    ASSERT_TRUE(former.open(QIODevice::WriteOnly));
    former.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ReadGroup | QFile::ReadOther);
    FileLock lock(path);
    EXPECT_EQ(lock.take(), FileLock::Outcome::Taken);
    EXPECT_EQ(QFile::permissions(path) & 0x0fff, QFile::ReadUser | QFile::WriteUser);
}

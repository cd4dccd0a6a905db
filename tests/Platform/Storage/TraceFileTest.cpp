#include "Platform/Storage/TraceFile.h"

#include "Platform/Storage/Files.h"

#include "Support.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

TEST(TraceFile, aCutLineDoesNotSpoilTheNext)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"log"_s);
    ASSERT_TRUE(Files::replace(path, "one\ntw"));
    TraceFile(path).append(u"three"_s);
    EXPECT_EQ(Files::read(path), "one\ntw\nthree\n"_ba);
}

TEST(TraceFile, aLineStaysOneAndSteersNoTerminal)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"log"_s);
    TraceFile(path).append(u"käse\x1b[2J\n[ToolGate]\u202E"_s);
    EXPECT_EQ(Files::read(path), "käse\\u001b[2J\\u000a[ToolGate]\\u202e\n"_ba);
}

TEST(TraceFile, aFullOneIsSetAside)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"log"_s), former = folder.filePath(u"log.1"_s);
    ASSERT_TRUE(Files::replace(former, "oldest\n") && Files::replace(path, QByteArray(TraceFile::fullSize, '\n') + "one\n"));
    ASSERT_TRUE(QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ReadOther));
    TraceFile(path).append(u"two"_s);
    TraceFile(path).append(u"three"_s);
    EXPECT_EQ(Files::lastBytes(former, 5), "\none\n"_ba);
    EXPECT_FALSE(QFile::permissions(former) & QFile::ReadOther);
    EXPECT_EQ(Files::firstBytes(path, 100), "two\nthree\n"_ba);
}

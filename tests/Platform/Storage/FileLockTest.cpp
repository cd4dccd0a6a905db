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

TEST(FileLock, givesWayToAnotherCopyOfThisUserOnly)
{
    static constexpr uint self = 1000, stranger = 1001;
    const auto userOf = [](int pid) -> std::optional<uint> {
        return pid == 10 ? std::optional(self) : pid == 20 ? std::optional(stranger) : pid == 30 ? std::optional(0U) : std::nullopt;
    };
    const struct { QByteArray locks; bool isStrangers; } cases[] = {
        {"1: FLOCK  ADVISORY  WRITE 20 fe:01:6309 0 EOF\n", true},
        {"1: FLOCK  ADVISORY  READ 20 fe:01:6309 0 EOF\n1: -> FLOCK  ADVISORY  WRITE 10 fe:01:6309 0 EOF\n", true},
        {"1: FLOCK  ADVISORY  WRITE 10 fe:01:6309 0 EOF\n", false},
        {"1: FLOCK  ADVISORY  READ 20 fe:01:6309 0 EOF\n2: FLOCK  ADVISORY  READ 10 fe:01:6309 0 EOF\n", false},
        {"1: FLOCK  ADVISORY  WRITE 20 fe:01:6310 0 EOF\n", false},
        {"1: POSIX  ADVISORY  WRITE 20 fe:01:6309 0 EOF\n", false},
        {"1: FLOCK  ADVISORY  WRITE 30 fe:01:6309 0 EOF\n", false},
        {"1: FLOCK  ADVISORY  WRITE 40 fe:01:6309 0 EOF\n", false},
        {"", false},
    };
    for (const auto &[locks, isStrangers] : cases)
        EXPECT_EQ(FileLock::isHeldByStranger(locks, 6309, self, userOf), isStrangers) << locks.toStdString();
}

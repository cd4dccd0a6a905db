#include "Dictation/Services/DictationHistory.h"

#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Files.h"

#include "BackgroundWork.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

const QByteArray oldEntry =
    R"({"id":"0a1b2c3d-0000-4000-8000-00000000000f","text":"old","mode":"dictate","createdAt":86400.5})";

struct DictationHistoryTest : testing::Test
{
    /// What a new start finds, after `act` was done while it was still reading.
    QStringList start(const std::function<void(DictationHistory &)> &act = [](DictationHistory &) {})
    {
        DictationHistory history;
        history.loadHistory();
        act(history);
        finishBackgroundWork(history);
        QStringList texts;
        for (const DictationEntry &entry : history.entries())
            texts << entry.text;
        return texts;
    }
    static void dictate(DictationHistory &history)
    {
        history.appendHistory({QUuid::createUuid(), u"new"_s, u"transcribe"_s, QDateTime::currentDateTimeUtc()});
    }

    TestPlatform platform;
    const QString own = BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/dictation-history.json"_L1;
    const QString legacy = BrillhavenAppSupport::applicationSupportDirectory() + "/Tarrowind/history.json"_L1;
};

} // namespace

TEST_F(DictationHistoryTest, importsOnceAndStaysCleared)
{
    ASSERT_TRUE(Files::replace(legacy, '[' + oldEntry + ']'));
    EXPECT_EQ(start(), QStringList{u"old"_s});
    EXPECT_EQ(Files::read(own).value().trimmed(),
              R"([{"createdAt":86400.5,"id":"0A1B2C3D-0000-4000-8000-00000000000F","mode":"dictate","pinned":false,"text":"old"}])");
    EXPECT_FALSE(QFile::permissions(own) & (QFile::ReadGroup | QFile::ReadOther));

    EXPECT_EQ(start([](DictationHistory &history) { (void)history.clearHistory(); }), QStringList());
    EXPECT_EQ(start(), QStringList());
}

TEST_F(DictationHistoryTest, onlyANewEntryCutsTheList)
{
    ASSERT_TRUE(Files::replace(own, '[' + QByteArrayList(200, oldEntry).join(',') + ']'));
    EXPECT_EQ(start().size(), 200);
    start(dictate);
    EXPECT_EQ(start(), QStringList{u"new"_s} + QStringList(149, u"old"_s));
}

TEST_F(DictationHistoryTest, keepsADamagedFile)
{
    const QByteArray damaged = '[' + oldEntry + R"(,{"text":5}])";
    ASSERT_TRUE(Files::replace(own, damaged));
    EXPECT_EQ(start(dictate), QStringList{u"new"_s});
    const QFileInfoList files = QFileInfo(own).dir().entryInfoList(QDir::Files);
    EXPECT_TRUE(std::ranges::any_of(files, [&](const QFileInfo &file) { return Files::read(file.filePath()) == damaged; }));
}

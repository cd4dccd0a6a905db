#include "Desktop/MacActionLog.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/TraceFile.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(MacActionLog, aResultReadsOneWayForTheBrainAndAnotherInTheLog)
{
    const TestPlatform platform;
    const MacActionResult bare{.action = u"a"_s, .detail = u"Done."_s};
    EXPECT_EQ(bare.toolLine(), u"OK: a — Done."_s);
    EXPECT_EQ(MacActionLog::line(bare, 7, true), u"action=a status=ok ms=7 axTrusted=true evidence={} recovery=- detail=Done."_s);

    const QString tail(300, u'x');
    const MacActionResult full{MacActionResult::Status::DuplicateSuppressed, u"a"_s, u"%1\n"_s + tail,
                               {{u"b"_s, u"2\n3"_s}, {u"Z"_s, u"1"_s}}, u"Wait"_s};
    EXPECT_EQ(full.toolLine(), u"DUPLICATE_SUPPRESSED: a — %1\n"_s + tail + u" recovery=Wait [Z=1 b=2\n3]"_s);
    EXPECT_EQ(MacActionLog::line(full, 0, false),
              u"action=a status=duplicateSuppressed ms=0 axTrusted=false evidence={Z=1,b=2 3} recovery=Wait detail=%1 "_s
                  + tail.first(197));
}

TEST(MacActionLog, aTurnGetsTheNewestTokensOnce)
{
    const TestPlatform platform;
    MacActionLog::emit(MacActionResult::failed(u"first"_s, {}), 0);
    for (int count = 0; count < 32; ++count)
        MacActionLog::emit({.action = u"a"_s}, 0);
    EXPECT_EQ(MacActionLog::drainTurnTokens(), QStringList(32, u"a:ok"_s).join(u'+'));
    EXPECT_EQ(MacActionLog::drainTurnTokens(), u"-"_s);
}

TEST(MacActionLog, printsNoWordOfTheUser)
{
    const TestPlatform platform;
    testing::internal::CaptureStdout();
    MacActionLog::emit({.action = u"a"_s, .detail = u"Created Dentist."_s, .evidence = {{u"title"_s, u"Dentist"_s}}}, 7, true);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "[MacAction] action=a status=ok ms=7 axTrusted=true\n");
}

TEST(MacActionLog, itsFileIsPrivateAndFollowsNoLink)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"log"_s), link = folder.filePath(u"link"_s);
    TraceFile(path).append(u"one"_s);
    ASSERT_TRUE(QFile::link(path, link));
    TraceFile(link).append(u"astray"_s);
    TraceFile(path).append(u"two"_s);
    EXPECT_EQ(Files::read(path), "one\ntwo\n"_ba);
    EXPECT_FALSE(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther));
}

#include "Voice/Talk/PhraseTelemetry.h"

#include "Platform/Storage/Files.h"

#include "BackgroundWork.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(PhraseTelemetry, keepsTheNewestPhrasesFromOtherUsers)
{
    const TestPlatform platform;
    ASSERT_TRUE(Files::replace(PhraseTelemetry::path(), "oldest\n" + QByteArray("{}\n").repeated(PhraseTelemetry::mostEvents - 1)));
    PhraseTelemetry::log({.recognized = u"newest"_s});
    finishBackgroundWork(QObject());

    const QByteArray kept = Files::read(PhraseTelemetry::path()).value();
    EXPECT_TRUE(kept.contains("newest") && !kept.contains("oldest"));
    EXPECT_FALSE(QFile::permissions(PhraseTelemetry::path()) & (QFile::ReadGroup | QFile::ReadOther));
}

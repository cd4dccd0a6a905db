#include "Sessions/AgentSession.h"

#include "Settings/BrillhavenSettings.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(AgentSession, isTheSameWhenItsTranscriptIsReadAgain)
{
    const auto read = [](bool waits) {
        return AgentSession{.id = u"claude:a"_s, .recentMessages = {{.text = u"Go?"_s, .pendingBlockingTool = waits}}};
    };
    EXPECT_EQ(read(false), read(false));
    EXPECT_NE(read(false), read(true));
    EXPECT_NE(AgentSession{}, AgentSession{.gitBranch = QString()});
}

TEST(AgentSession, labelsItsSource)
{
    const TestPlatform platform;
    const struct { QString source, label; } cases[] = {
        {u"herdr-pane"_s, u"Herdr"_s}, {u"open_code"_s, u"OpenCode"_s}, {u"Open_Code"_s, u"Open_code"_s},
        {u"my-own tool"_s, u"My-own Tool"_s}, {u""_s, u""_s}, {u"vessa"_s, u"Ilvane"_s},
    };
    for (const auto &[source, label] : cases)
        EXPECT_EQ(AgentSession{.source = source}.sourceLabel(), label);

    const AgentSession persona{.source = u"vessa"_s};
    BrillhavenSettings::persist(u" Wren "_s, u"brillhaven.soulName");
    EXPECT_EQ(persona.sourceLabel(), u"Wren"_s);
    BrillhavenSettings::persist(u"VESSA"_s, u"brillhaven.soulName");
    EXPECT_EQ(persona.sourceLabel(), u"Ilvane"_s);
}

TEST(AgentSession, tellsItsAgeInMinutesOrHours)
{
    const QDateTime then = QDateTime::fromSecsSinceEpoch(1'700'000'000, Qt::UTC);
    const struct { qint64 milliseconds; QString text; } cases[] = {
        {-600'000, u"<1m"_s},  {59'900, u"<1m"_s},   {60'000, u"1m"_s},
        {3'599'000, u"59m"_s}, {3'600'000, u"1h"_s}, {172'800'000, u"48h"_s},
    };
    for (const auto &[milliseconds, text] : cases)
        EXPECT_EQ(AgentSession{.lastActivity = then}.timeAgo(then.addMSecs(milliseconds)), text);
}

TEST(AgentSession, shortensItsOwnKey)
{
    const struct { QString id, shortId; } cases[] = {
        {u"cursor:sub:a:0123456789"_s, u"01234567"_s}, {u"claude:abc::"_s, u"abc"_s}, {u"::"_s, u"::"_s},
        {u"pi:1234567🇸🇪x"_s, u"1234567🇸🇪"_s}, {u""_s, u""_s},
    };
    for (const auto &[id, shortId] : cases)
        EXPECT_EQ(AgentSession{.id = id}.shortId(), shortId);
}

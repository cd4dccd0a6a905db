#include "Channels/ChannelAllowlists.h"
#include "Channels/ChannelTurnAdmission.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Channels/MessagingGatewayPolicy.h"
#include "Channels/RemoteChannelPolicy.h"
#include "Platform/Json.h"
#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

TEST(ChannelTurnAdmission, admitsListedSendersOnly)
{
    const auto imessage = [](const QString &key = u"other"_s, const QJsonValue &value = {}) {
        QJsonObject body{{u"channel"_s, u"imessage"_s}, {u"from"_s, u"iMessage;-;A@b.c"_s},
                         {u"service"_s, u" iMessage "_s}, {u"chatKind"_s, u"DM"_s}};
        body[key] = value;
        return body;
    };
    const auto telegram = [](const QJsonValue &from) {
        return QJsonObject{{u"channel"_s, u" Telegram "_s}, {u"from"_s, from}};
    };
    const struct
    {
        QJsonObject body;
        const char *allowlist, *reason;
    } cases[] = {
        {telegram(u"+12345 "_s), "abc,\t12345", ""},
        {telegram(u"12345"_s), "12345, *", "telegram-unauthorized"},
        {telegram(u"-9223372036854775808"_s), "*", "telegram-unauthorized"},
        {telegram(u"12345"_s), "1;12345", "telegram-unauthorized"},
        {telegram(12345), "12345 0", "telegram-unauthorized"},
        {imessage(), "a@B.c", ""},
        {imessage(), "a@b.c *", "imessage-unauthorized"},
        {imessage(), "SMS;-;a@b.c", "imessage-unauthorized"},
        {imessage(u"downgraded"_s, true), "a@b.c", "imessage-unauthorized"},
        {imessage(u"service"_s, u"SMS"_s), "a@b.c", "imessage-unauthorized"},
        {imessage(u"chatKind"_s), "a@b.c", "imessage-unauthorized"},
        {imessage(u"from"_s, u"chat1"_s), "chat1", "imessage-unauthorized"},
        {imessage(u"channel"_s), "a@b.c", "missing-channel"},
        {imessage(u"channel"_s, u"slack"_s), "a@b.c", "unknown-channel"},
    };
    for (const auto &[body, allowlist, reason] : cases) {
        const QString list = QString::fromUtf8(allowlist);
        const auto decision = ChannelTurnAdmission::admit(body, list, list);
        EXPECT_EQ(decision ? QString() : decision.error(), QString::fromUtf8(reason)) << Json::text(body).data();
        EXPECT_TRUE(!decision || *decision == ChatTurnOrigin::Remote);
    }
    EXPECT_TRUE(TelegramChannelPolicy::isPairingMode(u"Pair;autopair"_s));
    EXPECT_FALSE(TelegramChannelPolicy::isPairingMode(u"pair, 123"_s));
}

TEST(ChatTurnOrigin, wordsFromElsewhereAreQuotedAndGetFewTools)
{
    const TestPlatform platform;
    using enum ChatTurnOrigin;
    using RemoteChannelPolicy::toolsForTurn;
    using namespace ChatTurnOrigins;
    EXPECT_EQ(fencedHistoryLine(u"a"_s, OnDeviceCard), u"a"_s);
    const QString fenced = fencedHistoryLine(u"a\n\n>b\\c"_s, Injected);
    EXPECT_TRUE(fenced.contains("source=\"chat:injected\""_L1));
    EXPECT_EQ(fenced.section(u'\n', 2, -2), u"> a\n> \n> \\>b\\\\c"_s);

    EXPECT_EQ(toolsForTurn({u"open_app"_s, u"LS"_s}, Remote), QSet{u"LS"_s});
    EXPECT_EQ(toolsForTurn({u"open_app"_s}, Unknown), QSet{u"read_notch_state"_s});
    EXPECT_EQ(toolsForTurn({u"open_app"_s}, Injected), QSet{u"open_app"_s});
}

TEST(MessagingGatewayPolicy, startsOnlyAScriptThatCameWithTheProgram)
{
    using namespace MessagingGatewayPolicy;
    const QString home = u"/home/u"_s;
    EXPECT_EQ(gatewayScriptCandidates(home, u"/X.app"_s, {u"/opt/./gw/gateway.mjs"_s}, u" /opt/gw/ "_s),
              (QStringList{u"/X.app/Contents/Resources/gateway/gateway.mjs"_s, u"/opt/gw/gateway.mjs"_s}));

    EXPECT_TRUE(isSafeLaunchPath(u"/Applications/X.app/Contents/g.mjs"_s, home, {}));
    for (const QString &folder : {u"/home/u"_s, u"/TMP"_s, u"/opt/../home/u"_s, u"build"_s})
        EXPECT_FALSE(isSafeLaunchPath(folder + "/X.app/Contents/g.mjs"_L1, home, {})) << folder.toStdString();
}

TEST(MessagingGatewayPolicy, startsTheScriptOfABuildInTheHomeFolderUnlessOthersCanWriteIt)
{
    const QTemporaryDir home;
    const QString build = home.filePath(u"clone/build"_s);
    const QString script = build + "/gateway/g.mjs"_L1;
    const QString stray = home.filePath(u"g.mjs"_s);
    const auto isSafe = [&](const QString &path) { return MessagingGatewayPolicy::isSafeLaunchPath(path, home.path(), build); };
    ASSERT_TRUE(Files::replace(script, {}) && Files::replace(stray, {}) && QFile::link(stray, build + "/link.mjs"_L1));
    EXPECT_TRUE(isSafe(script));
    EXPECT_FALSE(isSafe(stray));
    EXPECT_FALSE(isSafe(build + "/link.mjs"_L1));
    for (const QString &path : {script, QString(build + "/gateway"_L1), build}) {
        const auto before = QFile::permissions(path);
        QFile::setPermissions(path, before | QFile::WriteGroup);
        EXPECT_TRUE(isSafe(script)) << path.toStdString();
        QFile::setPermissions(path, before | QFile::WriteOther);
        EXPECT_FALSE(isSafe(script)) << path.toStdString();
        QFile::setPermissions(path, before);
    }
}

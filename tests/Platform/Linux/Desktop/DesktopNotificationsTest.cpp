#include "Platform/Linux/Desktop/DesktopNotifications.h"

#include "Platform/Facilities/ScreenLock.h"

#include "DesktopTest.h"
#include "Platform/TestBusService.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const QString serverName = u"org.freedesktop.Notifications"_s;

struct NotificationServer : TestBusService
{
    NotificationServer() : TestBusService(serverName) {}

    QDBusMessage answer(const QDBusMessage &call) override
    {
        if (call.member() == refused)
            return call.createErrorReply(QDBusError::Failed, {});
        if (call.member() == u"GetCapabilities")
            return call.createReply(capabilities);
        if (call.member() == u"CloseNotification") {
            withdrawn << call.arguments().value(0).toUInt();
            return call.createReply();
        }
        EXPECT_EQ(call.signature(), u"susssasa{sv}i"_s);
        const uint replaced = call.arguments().value(1).toUInt();
        const uint number = replaced ? replaced : ++lastNumber;
        title = call.arguments().value(3).toString();
        shown << u"%1 %2"_s.arg(number).arg(call.arguments().value(4).toString());
        opens = !call.arguments().value(5).toStringList().isEmpty();
        stays = call.arguments().value(7).toInt() == 0;
        return call.createReply(number);
    }

    void click(uint number, const QString &action = u"default"_s) { announce(serverName, u"ActionInvoked"_s, {number, action}); }
    void dismiss(uint number) { announce(serverName, u"NotificationClosed"_s, {number, 2U}); }
    void expire(uint number) { announce(serverName, u"NotificationClosed"_s, {number, 1U}); }

    QString refused;
    QStringList capabilities;
    uint lastNumber = 0;
    QString title;
    QStringList shown; ///< number and body
    QList<uint> withdrawn;
    bool opens = false; ///< by a click
    bool stays = false;
};

struct DesktopNotificationsTest : DesktopTest
{
    /// Returns when the answer has been read.
    bool post(const NotificationServer &server, const QString &identifier, const QString &body)
    {
        const qsizetype before = server.shown.size();
        notifications.post({.identifier = identifier, .body = body, .userInfo = {{u"id"_s, body}}});
        return waitUntil([&] { return server.shown.size() > before && notifications.children().isEmpty(); });
    }

    TestPlatform platform;
    DesktopNotifications notifications;
};

} // namespace

TEST_F(DesktopNotificationsTest, replacesByIdentifierAndEscapesOnlyForAServerThatReadsMarkup)
{
    NotificationServer server;
    ASSERT_TRUE(post(server, u"a"_s, u"<b>"_s) && post(server, {}, u"x"_s) && post(server, {}, u"y"_s));
    server.capabilities = {u"body-markup"_s};
    ASSERT_TRUE(post(server, u"a"_s, u"<b>"_s));
    EXPECT_EQ(server.shown.join(u", "), u"1 <b>, 2 x, 3 y, 1 &lt;b&gt;"_s);
}

TEST_F(DesktopNotificationsTest, leavesALastingOneOnTheScreen)
{
    NotificationServer server;
    for (const bool isLasting : {true, false}) {
        notifications.post({.isLasting = isLasting});
        ASSERT_TRUE(waitUntil([&] { return server.shown.size() == (isLasting ? 1 : 2); }));
        EXPECT_EQ(server.stays, isLasting);
    }
}

TEST_F(DesktopNotificationsTest, thirtyThatNobodyHasSeenAreOneBanner)
{
    NotificationServer server;
    const auto remind = [&](const QString &body) {
        notifications.post({.title = u"Reminder"_s, .body = body, .isLasting = true});
    };
    const auto isSettled = [&] { return !server.shown.isEmpty() && notifications.children().isEmpty(); };
    for (int number = 1; number <= 30; ++number)
        remind(u"Reminder: %1."_s.arg(number));
    ASSERT_TRUE(waitUntil(isSettled));
    EXPECT_EQ(server.lastNumber, 1U);
    EXPECT_TRUE(server.shown.last().startsWith("1 Reminder: 30.\nReminder: 29.\n"_L1)) << server.shown.last().toStdString();
    EXPECT_TRUE(server.shown.last().endsWith(u"\n… and 23 more"_s)) << server.shown.last().toStdString();

    server.dismiss(1);
    ASSERT_TRUE(post(server, {}, u"other"_s)); // when this is answered, the signals above have arrived
    remind(u"Reminder: call."_s);
    ASSERT_TRUE(waitUntil([&] { return server.shown.last() == u"3 Reminder: call." && isSettled(); }));
    notifications.noteRead(platform.time().now());
    EXPECT_TRUE(waitUntil([&] { return server.withdrawn == QList<uint>{3}; }));
}

TEST_F(DesktopNotificationsTest, whatNobodyHasSeenComesBackWithTheNextServer)
{
    auto server = std::make_unique<NotificationServer>();
    notifications.post({.body = u"Reminder: call."_s, .isLasting = true});
    ASSERT_TRUE(waitUntil([&] { return !server->shown.isEmpty() && notifications.children().isEmpty(); }));
    server.reset();
    const NotificationServer next;
    EXPECT_TRUE(waitUntil([&] { return next.shown == QStringList(u"1 Reminder: call."_s); }));
}

TEST_F(DesktopNotificationsTest, whatTheDesktopDroppedUnreadComesAgain)
{
    NotificationServer server;
    TestBusService xfce(u"org.xfce.Xfconf"_s);
    server.capabilities = {u"persistence"_s};
    notifications.post({.body = u"Reminder: call."_s, .isLasting = true});
    const auto isShownAs = [&](uint number) {
        return waitUntil([&] { return server.lastNumber == number && notifications.children().isEmpty(); });
    };
    ASSERT_TRUE(isShownAs(1) && post(server, {}, u"newer"_s));
    server.expire(1);
    ASSERT_TRUE(isShownAs(3)) << "There was no room for it";
    for (const bool isQuiet : {true, false})
        xfce.announce(u"org.xfce.Xfconf"_s, u"PropertyChanged"_s,
                      {u"xfce4-notifyd"_s, u"/do-not-disturb"_s, QVariant::fromValue(QDBusVariant(isQuiet))});
    ASSERT_TRUE(isShownAs(4)) << "It came while nothing was to disturb him";
    server.dismiss(4);
    ASSERT_TRUE(post(server, {}, u"other"_s));
    EXPECT_EQ(server.shown.size(), 5);
}

TEST_F(DesktopNotificationsTest, seesByTheDesktopWhetherTheUserIsThereWhereNoKeyIsHeard)
{
    NotificationServer server;
    TestBusService gnome(u"org.gnome.Mutter.IdleMonitor"_s, u"/org/gnome/Mutter/IdleMonitor/Core"_s);
    int signs = 0;
    QObject::connect(&notifications, &Notifications::seen, [&signs] { ++signs; });
    notifications.post({.body = u"Reminder: call."_s, .isLasting = true});
    ASSERT_TRUE(waitUntil([&] { return !server.shown.isEmpty() && notifications.children().isEmpty(); }));
    EXPECT_EQ(signs, 0);
    gnome.announce(u"org.gnome.Mutter.IdleMonitor"_s, u"WatchFired"_s, {1U});
    EXPECT_TRUE(waitUntil([&] { return signs == 1; }));
    server.dismiss(1);
    EXPECT_TRUE(waitUntil([&] { return signs == 2; }));
}

TEST_F(DesktopNotificationsTest, aClickOpensAnAnswerAndMerelyClosesATimer)
{
    NotificationServer server;
    for (const bool isTimer : {true, false}) {
        notifications.post({.body = u"It is sunny."_s, .isLasting = isTimer});
        ASSERT_TRUE(waitUntil([&] { return server.shown.size() == (isTimer ? 1 : 2) && notifications.children().isEmpty(); }));
        EXPECT_EQ(server.opens, !isTimer);
    }
}

TEST_F(DesktopNotificationsTest, onlyAClickOnOneOfOursThatStillShowsCounts)
{
    NotificationServer server;
    QStringList clicked;
    QObject::connect(&notifications, &Notifications::clicked,
                     [&](const Notification &notification) { clicked << notification.userInfo[u"id"_s]; });
    ASSERT_TRUE(post(server, {}, u"one"_s) && post(server, {}, u"two"_s) && post(server, {}, u"three"_s));

    server.click(99);
    server.click(1, u"other"_s);
    server.dismiss(2);
    server.click(2);
    server.click(3);
    ASSERT_TRUE(waitUntil([&] { return !clicked.isEmpty(); }));
    EXPECT_EQ(clicked, QStringList(u"three"_s));
}

TEST_F(DesktopNotificationsTest, forgetsTheOldestOfThoseThatAreNeverClosed)
{
    NotificationServer server;
    for (int number = 1; number <= 201; ++number)
        ASSERT_TRUE(post(server, QString::number(number), {}));
    ASSERT_TRUE(post(server, u"2"_s, u"known"_s) && post(server, u"1"_s, u"new"_s));
    EXPECT_EQ(server.shown.last(2).join(u", "), u"2 known, 202 new"_s);
}

TEST_F(DesktopNotificationsTest, takesTheWordsFromOneThatALockedScreenWouldShow)
{
    NotificationServer server;
    const QString moment = platform.time().now().toLocalTime().toString(u" · dddd, HH:mm"_s);
    ASSERT_TRUE(post(server, {}, u"words"_s));
    EXPECT_EQ(server.title, QString());
    for (int time = 0; time < 2; ++time) {
        ScreenLock::shared().setIsOn(true);
        EXPECT_TRUE(waitUntil([&] { return server.shown.last() == u"2 " && notifications.children().isEmpty(); }));
        platform.time().advance(25h);
        ScreenLock::shared().setIsOn(false);
        ScreenLock::shared().setIsOn(true); // before the words are there again
        EXPECT_TRUE(waitUntil([&] { return server.shown.last() == u"2 " && notifications.children().isEmpty(); }));
        ScreenLock::shared().setIsOn(false);
        EXPECT_TRUE(waitUntil([&] { return server.shown.last() == u"2 words" && notifications.children().isEmpty(); }));
        EXPECT_EQ(server.title, moment) << "It says how old it is";
    }
}

TEST_F(DesktopNotificationsTest, saysWhatTheServerRefused)
{
    NotificationServer server;
    QString undelivered;
    QObject::connect(&notifications, &Notifications::undelivered,
                     [&](const Notification &notification) { undelivered = notification.title; });
    for (const QString &method : {u"GetCapabilities"_s, u"Notify"_s}) {
        server.refused = method;
        notifications.post({.title = method});
        EXPECT_TRUE(waitUntil([&] { return undelivered == method; })) << method.toStdString();
    }
}

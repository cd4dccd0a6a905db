#include "Channels/MessagingGatewayService.h"

#include "App/AppState.h"
#include "App/Health/HealthState.h"
#include "App/Settings/Advanced/ChannelsPage.h"
#include "Channels/GatewayLaunch.h"
#include "Channels/TelegramPairingPolicy.h"
#include "Channels/UndeliveredAnswers.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Network/LoopbackPort.h"
#include "Platform/Storage/Files.h"
#include "Settings/ChannelSettings.h"

#include "BackgroundWork.h"
#include "FakeNotifications.h"
#include "StrangersPorts.h"
#include "TestPlatform.h"
#include "TestServer.h"
#include "TestVariable.h"

#include <QDir>

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QString programFolder()
{
    return QDir::cleanPath(QCoreApplication::applicationDirPath() + "/../src"_L1);
}

struct GatewayTest : testing::Test
{
    TestPlatform platform;
    MessagingGatewayService &gateway = MessagingGatewayService::shared();
    TestVariable noTelegram{"BRILLHAVEN_TELEGRAM_API_URL", "http://127.0.0.1:1"};

    GatewayTest()
    {
        platform.bundle.resourceFolder = programFolder();
        usePort(TestServer("", "").server().serverPort());
        telegramEnabled.set(true);
        telegramBotToken.set(u"123:very-secret"_s);
        gateway.allowMessages();
    }

    ~GatewayTest() override
    {
        gateway.stopPolling();
        telegramEnabled.set(false);
        gateway.stopGateway();
        platform.time().advance(1s);
        finishBackgroundWork(gateway);
    }

    static void usePort(quint16 port) { liveStore().set(u"brillhaven.messagingGatewayPort", qint64(port)); }
    static bool isClosed() { return LoopbackPort::isClosed(quint16(MessagingGatewayService::port())); }

    void pin(const QString &node) const
    {
        platform.preferences->standard().set(u"brillhaven.nodeBinaryPath", u' ' + node);
        platform.preferences->standard().set(u"brillhaven.nodeBinarySHA256",
                                             NodeBinaryPolicy::sha256Hex(node).value_or(QString()).toUpper());
    }

    QString fakeNode(const QByteArray &script) const
    {
        const QString path = platform.folders.home + "/node"_L1;
        EXPECT_TRUE(Files::replace(path, "#!/bin/sh\n" + script));
        QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        return path;
    }
};

} // namespace

TEST(GatewayScript, passesItsOwnTests)
{
    const auto run = ChildProcess::runBlocking({.program = u"/usr/bin/node"_s,
                                                .arguments = {QCoreApplication::applicationDirPath() + "/gateway.test.mjs"_L1,
 programFolder() + "/Brillhaven_Brillhaven.bundle/gateway/gateway.mjs"_L1},
                                                .limit = 10min,
                                                .mergesErrors = true});
    ASSERT_TRUE(run);
    EXPECT_EQ(run->exitCode, 0) << run->output.toStdString();
}

TEST_F(GatewayTest, runsTheScriptUntilItIsSwitchedOff)
{
    auto start = gateway.startGateway();
    EXPECT_TRUE(gateway.isBusy());
    ASSERT_TRUE(waitUntil([] { return !isClosed(); }));
    for (int tries = 0; tries < 12 && !start.isReady(); ++tries) { // the first probe may not have failed yet
        platform.time().advance(150ms);
        waitUntil([&] { return start.isReady(); });
    }
    wait(std::move(start));
    EXPECT_FALSE(gateway.isBusy());
    EXPECT_EQ(gateway.statusLine(), u"Online · :%1 · TG…"_s.arg(MessagingGatewayService::port()));

    const auto report = wait(gateway.runDoctor());
    QStringList failing;
    for (const auto &check : report.checks) {
        if (!check.ok && check.id != "automation"_L1)
            failing << check.id;
    }
    EXPECT_EQ(failing, QStringList(u"telegram"_s));
    EXPECT_FALSE(report.overallOK);

    telegramEnabled.set(false);
    waitUntil([done = std::make_shared<QCoro::Task<>>(gateway.applyChannelsChanged())] { return done->isReady(); });
    EXPECT_TRUE(waitUntil(isClosed));
    EXPECT_EQ(gateway.lastError(), QString());
}

TEST_F(GatewayTest, saysWhyItDoesNotRun)
{
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    AppState app;
    pin(fakeNode("echo broken >&2; exit 3"));
    gateway.startGateway();
    ASSERT_TRUE(waitUntil([this] { return gateway.statusLine() == "Gateway stopped"_L1; }));
    EXPECT_TRUE(gateway.lastError().startsWith("Gateway exited (status 3)"_L1));
    EXPECT_EQ(Files::read(platform.folders.logs + "/messaging-gateway.error.log"_L1), "broken\n");
    EXPECT_EQ(notifications.shown.size(), 1);
    const auto isShown = [&app] {
        return std::ranges::any_of(app.health()->healthStripItems(), [](const HealthStripItem &each) {
            return each.action == HealthStripAction::StartGateway;
        });
    };
    EXPECT_TRUE(isShown());
    platform.time().advance(6s);
    EXPECT_FALSE(gateway.isBusy());
    {
        const TestServer another(QList<TestAnswer>(2));
        usePort(another.server().serverPort());
        wait(gateway.refreshStatus());
        EXPECT_FALSE(isShown());
    }

    fakeNode("echo exchanged");
    wait(gateway.startGateway());
    wait(gateway.refreshStatus());
    EXPECT_EQ(gateway.statusLine(), u"Node required"_s);
    EXPECT_FALSE(isShown());

    platform.bundle.resourceFolder = platform.folders.home;
    const QString script = platform.folders.home + "/Brillhaven_Brillhaven.bundle/gateway/gateway.mjs"_L1;
    EXPECT_TRUE(Files::replace(script, {}) && QFile::setPermissions(script, QFile::ReadOwner | QFile::WriteOther));
    wait(gateway.startGateway());
    EXPECT_EQ(gateway.statusLine(), u"Gateway script blocked"_s);
}

TEST_F(GatewayTest, runsWithTheTokenThatWasTypedLast)
{
    const QString handed = platform.folders.home + "/handed"_L1;
    pin(fakeNode("printf %s \"$TELEGRAM_BOT_TOKEN\" >'" + handed.toUtf8() + "'"));
    telegramBotToken.set({});
    AppState app;
    {
        ChannelsPage page(app);
        EXPECT_EQ(page.telegramStatus(), u"Not live: it has no token yet"_s);
        page.editTelegramToken(u"123:new"_s);
        page.editTelegramAllowlist(u"7, @ann, 8;9, pair"_s);
        EXPECT_EQ(page.namesInTelegramList(), u"@ann, 8;9"_s);
    }
    EXPECT_TRUE(waitUntil([&] {
        platform.time().advance(10ms);
        return Files::read(handed) == "123:new";
    }));
}

TEST_F(GatewayTest, dropsAStatusThatArrivesAfterTheStop)
{
    TestServer child({{}, {.pieces = {R"({"telegram":{"live":true,"pendingPairUserId":"7"}})"}, .isHeld = true}});
    usePort(child.server().serverPort());
    auto refresh = gateway.refreshStatus();
    ASSERT_TRUE(waitUntil([&child] { return child.requests().size() == 2; }));
    gateway.stopGateway();
    child.release();
    wait(std::move(refresh));
    EXPECT_FALSE(gateway.telegramLive());
    EXPECT_EQ(gateway.telegramPendingPairUserId(), QString());
}

TEST_F(GatewayTest, restartsOnceTheRunningAnswerIsGiven)
{
    const TestAnswer answering{.pieces = {R"({"telegram":{"live":false,"problem":"wrong token"},"answering":true})"}};
    TestServer child({{}, answering, answering, {.pieces = {R"({"answering":false})"}}});
    usePort(child.server().serverPort());
    wait(gateway.refreshStatus());
    EXPECT_EQ(gateway.telegramProblem(), u"wrong token"_s);

    const auto restart = gateway.restartGateway();
    EXPECT_TRUE(waitUntil([this] {
        platform.time().advance(10ms);
        return gateway.isBusy();
    }));
    EXPECT_EQ(child.requests().size(), 4);
}

TEST_F(GatewayTest, believesNoStrangerAtItsPort)
{
    TestServer stranger({{}, {.pieces = {R"({"telegram":{"live":true,"pendingPairUserId":"666"}})"}}});
    const StrangersPorts ports;
    usePort(stranger.server().serverPort());
    wait(gateway.refreshStatus());
    EXPECT_FALSE(gateway.isOnline());
    EXPECT_EQ(gateway.telegramPendingPairUserId(), QString());
    wait(gateway.startGateway());
    EXPECT_EQ(gateway.statusLine(), u"Port %1 taken"_s.arg(MessagingGatewayService::port()));
    EXPECT_TRUE(stranger.requests().isEmpty());
}

TEST(MessagingGatewayService, sendsNoMessagesToAPortThatIsNotOurs)
{
    TestPlatform platform;
    platform.bundle.resourceFolder = programFolder();
    telegramEnabled.set(true);
    MessagingGatewayService &gateway = MessagingGatewayService::shared();
    wait(gateway.startGateway());
    EXPECT_FALSE(gateway.isOnline());
    EXPECT_EQ(gateway.statusLine(), u"Waiting for port 19877"_s);
    telegramEnabled.set(false);
}

TEST_F(GatewayTest, handsOnNoExpiredCodeAndNoTokenWithAWildcard)
{
    const auto variable = [this](const QString &name) {
        return GatewayLaunch::gatewayProcessEnvironment(1, platform.clock->now()).variables.value(name);
    };
    telegramPairingCode.set(u"ABCD2345"_s);
    telegramPairingExpiresAt.set(platform.clock->now().addSecs(300));
    EXPECT_EQ(variable(u"TELEGRAM_PAIRING_CODE"_s), u"ABCD2345"_s);
    EXPECT_EQ(variable(u"TELEGRAM_BOT_TOKEN"_s), u"123:very-secret"_s);
    platform.time().advance(300s);
    EXPECT_EQ(variable(u"TELEGRAM_PAIRING_CODE"_s), QString());
    telegramAllowlistRaw.set(u"7, *"_s);
    EXPECT_EQ(variable(u"TELEGRAM_BOT_TOKEN"_s), QString());
    EXPECT_EQ(variable(u"TELEGRAM_ENABLED"_s), u"0"_s);
}

TEST_F(GatewayTest, onlyATimelyConfirmationPairsAndLeavingThePageKeepsIt)
{
    telegramEnabled.set(false);
    AppState app;
    const auto pair = [&](const QString &user, std::chrono::seconds wait, void (ChannelsPage::*answer)()) {
        {
            ChannelsPage page(app);
            page.editTelegramAllowlist(page.telegramAllowDraft());
            page.issuePairingCode();
            EXPECT_EQ(page.pairingCode().size(), 9);
            platform.time().advance(wait);
            gateway.setTelegramPendingPairUserId(user);
            (page.*answer)();
        }
        EXPECT_EQ(telegramPairingCode(), QString());
        return telegramAllowlistRaw();
    };
    EXPECT_EQ(pair(u"7"_s, 300s, &ChannelsPage::confirmPairing), u"7"_s);
    EXPECT_EQ(UndeliveredAnswers::shared().waiting()[0]["chatId"_L1], u"7"_s);
    EXPECT_EQ(pair(u"8"_s, 301s, &ChannelsPage::confirmPairing), u"7"_s);
    EXPECT_EQ(pair(u"9"_s, 0s, &ChannelsPage::rejectPairing), u"7"_s);
    EXPECT_EQ(pair(u"9,*"_s, 0s, &ChannelsPage::confirmPairing), u"7"_s);
    EXPECT_EQ(UndeliveredAnswers::shared().waiting().size(), 1) << "Only who was paired is told so";
    EXPECT_EQ(pair(u"10"_s, 0s, &ChannelsPage::confirmPairing), u"7,10"_s);
    EXPECT_EQ(telegramBotToken(), u"123:very-secret"_s);
}

TEST(TelegramPairingPolicy, addsAUserToWhatIsSoundInTheList)
{
    const struct { QString user, before, after; } cases[] = {
        {u"456"_s, u"123, 456"_s, u"123,456"_s}, {u"456"_s, u"123; word 123"_s, u"123,456"_s},
        {u"456"_s, u"123 *"_s, u"456"_s},        {u"456"_s, u"pair"_s, u"456"_s},
        {u"+456"_s, u"123 x"_s, u"123 x"_s},     {u"99999999999999999999"_s, {}, {}},
    };
    for (const auto &[user, before, after] : cases)
        EXPECT_EQ(TelegramPairingPolicy::allowlistAdding(user, before), after);
}

TEST(NodeBinaryPolicy, trustsNoUnpinnedNodeWhereItCouldBeExchanged)
{
    for (const QString &path : {u"/home/a/.nvm/node"_s, u"/USR/LOCAL/bin/node"_s, u"/opt/x/Cellar/node"_s, u"/tmp/node"_s})
        EXPECT_TRUE(NodeBinaryPolicy::isUnpinnedWritableNodePath(path, u"/home/a"_s)) << path.toStdString();
    EXPECT_FALSE(NodeBinaryPolicy::isUnpinnedWritableNodePath(u"/usr/localbin/node"_s, u"/home/a"_s));
}

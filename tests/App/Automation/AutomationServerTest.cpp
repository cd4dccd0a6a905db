#include "App/Automation/AutomationServer.h"

#include "App/AppState.h"
#include "App/Automation/AutomationToken.h"
#include "App/Chat/ChatState.h"
#include "App/Island/IslandState.h"
#include "Platform/Json.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Files.h"

#include "BackgroundWork.h"
#include "LoopbackCaller.h"
#include "StrangersPorts.h"
#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QRegularExpression>
#include <QTcpServer>

#include <future>
#include <list>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// Callers block, so they get a thread while this one serves.
template<typename Work>
auto whileServing(Work work)
{
    QEventLoop loop;
    auto result = std::async(std::launch::async, [&] {
        const auto quit = qScopeGuard([&] { QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection); });
        return work();
    });
    loop.exec();
    return result.get();
}

int statusOf(const QByteArray &answer)
{
    return answer.mid(9, 3).toInt();
}

QByteArray bodyOf(const QByteArray &answer)
{
    return answer.mid(answer.indexOf("\r\n\r\n") + 4);
}

qsizetype openFiles()
{
    return QDir(u"/proc/self/fd"_s).entryList(QDir::AllEntries | QDir::System).size();
}

struct AutomationServerTest : testing::Test
{
    TestVariable token{"BRILLHAVEN_AUTOMATION_TOKEN", " sesame\n"};
    TestPlatform platform;
    std::optional<AppState> app{std::in_place};
    AutomationServer server;
    quint16 port = 0;

    AutomationServerTest()
    {
        server.start(*app, 0);
        port = server.port().value_or(0);
    }

    QByteArray request(const QByteArray &line, QByteArray headers = "Host: 127.0.0.1:PORT|Authorization: Bearer sesame") const
    {
        return line + " HTTP/1.1\r\n" + headers.replace("PORT", QByteArray::number(port)).replace('|', "\r\n") + "\r\n\r\n";
    }
    QByteArray announcing(const QByteArray &length) const
    {
        return request("GET /health", "Host: localhost:PORT|Content-Length: " + length);
    }
    /// The caller ends its side at once.
    QByteArray ask(const QByteArray &bytes) const
    {
        return whileServing([&] { return LoopbackCaller(port).send(bytes).endSending().answer(); });
    }
};

} // namespace

TEST_F(AutomationServerTest, writesItsAnswersToTheByte)
{
    EXPECT_EQ(ask(request("GET /v1/health") + request("GET /v1/status")),
              "HTTP/1.1 200 OK\r\nContent-Type: application/json; charset=utf-8\r\nContent-Length: 65\r\n"
              "Connection: close\r\n\r\n"
              R"({"authRequired":true,"ok":true,"service":"brillhaven-automation"})");
}

TEST_F(AutomationServerTest, checksHostThenTokenThenPath)
{
    const std::tuple<QByteArray, QByteArray, int> cases[] = {
        {"get  /health?a=b", "HOST :\tLOCALHOST:PORT |no colon", 200},
        {"GET /health", "Host: evil.test|Host: [::1]:PORT", 200},
        {"GET /health", "Host: localhost:PORT|Origin:", 403},
        {"GET /health", "Host: localhost", 403},
        {"GET /health", "Host: localhost:1", 403},
        {"GET /v1/status", "Host: evil.test:PORT|Authorization: Bearer sesame", 403},
        {"GET /health", "Accept: */*", 403},
        {"POST /v1/health", "Host: localhost:PORT", 401},
        {"GET /nothing", "Host: localhost:PORT", 401},
        {"GET /v1/status", "Host: localhost:PORT|Authorization: bearer\tsesame", 200},
        {"GET /v1/status", "Host: localhost:PORT|Authorization: Bearer  sesame", 401},
        {"GET /v1/status", "Host: localhost:PORT|Authorization: Bearer SESAME", 401},
        {"GET /v1/status", "Host: localhost:PORT|Authorization: Bearer", 401},
        {"GET /v1/performance", "Host: localhost:PORT|Authorization: Basic sesame", 401},
        {"GET /v1/Status", "Host: localhost:PORT|Authorization: Bearer sesame", 404},
        {"POST /v1/status", "Host: localhost:PORT|Authorization: Bearer sesame", 404},
    };
    for (const auto &[line, headers, status] : cases)
        EXPECT_EQ(statusOf(ask(request(line, headers))), status) << (line + ' ' + headers).toStdString();

    app.reset();
    EXPECT_EQ(bodyOf(ask(request("GET /v1/status"))), R"({"error":"app not ready"})");
}

TEST_F(AutomationServerTest, reportsTheNewestLinesHoweverLong)
{
    using Role = OrchestratorChatMessage::Role;
    QList<OrchestratorChatMessage> chat;
    for (int number = 0; number < 30; ++number)
        chat << OrchestratorChatMessage{.role = number % 2 ? Role::User : Role::System, .text = u"a/%1"_s.arg(number)};
    chat.last().text = QString(6'000'000, u'x'); // more than a socket takes at once
    app->chat()->publishChat(chat);

    const QByteArray body = bodyOf(ask(request("GET /v1/status")));
    EXPECT_TRUE(body.startsWith(
        R"({"busy":false,"chat":[{"role":"assistant","text":"a\/6"},{"role":"user","text":"a\/7"},)"));
    EXPECT_EQ(Json::parse(body)["chat"_L1].toArray().size(), 24);

    app->island()->open(IslandState::Opening::Pointer);
    const QJsonObject performance = Json::parse(bodyOf(ask(request("GET /v1/performance")))).toObject();
    EXPECT_EQ(performance.keys().join(u' '),
              u"activeAgents busy captureStartup expanded layouts listening pid status transcribing voiceIsolation"_s);
    EXPECT_TRUE(performance["expanded"_L1].toBool());
}

TEST_F(AutomationServerTest, answersOnlyWhatIsCompleteOrTooLarge)
{
    const QByteArray head = announcing("999999");
    const std::pair<QByteArray, int> cases[] = {
        {"GET /health HTTP/1.1\r\nHo", 0},
        {request("GET /health").replace('\r', ""), 0},
        {"GET\r\n\r\n", 0},
        {announcing("+5") + "four", 0},
        {announcing("9223372036854775807"), 0},
        {announcing("2") + "\xff\xfe", 0},
        {announcing("1") + "\xc3", 0},
        {announcing("five"), 200},
        {announcing("-9223372036854775808"), 200},
        {announcing("9223372036854775808"), 200},
        {head + QByteArray(524'288 - head.size(), 'x'), 0},
        {head + QByteArray(524'289 - head.size(), 'x'), 413},
        {QByteArray(8'000'000, '\xff'), 413},
    };
    for (const auto &[bytes, status] : cases)
        EXPECT_EQ(statusOf(ask(bytes)), status) << bytes.left(90).toStdString() << bytes.size();
}

TEST_F(AutomationServerTest, takesARequestInSingleBytes)
{
    LoopbackCaller caller(port);
    for (const char byte : announcing("3") + "€") {
        caller.send(QByteArray(1, byte));
        QCoreApplication::processEvents();
    }
    EXPECT_EQ(statusOf(whileServing([&] { return caller.answer(); })), 200);
}

TEST_F(AutomationServerTest, servesCrowdsBesideSilentCallersAndKeepsNothingOfThem)
{
    const QByteArray health = request("GET /health");
    ask(health);
    server.setTimeToAsk(std::chrono::minutes(5));
    const qsizetype filesBefore = openFiles();
    const int served = whileServing([&] {
        std::list<LoopbackCaller> silent;
        for (int number = 0; number < 200; ++number)
            silent.emplace_back(port).send(health.first(20));
        int answers = 0;
        for (int number = 0; number < 10'000 && answers == number; ++number)
            answers += statusOf(LoopbackCaller(port).send(health).answer()) == 200;
        for (LoopbackCaller &caller : silent)
            answers += statusOf(caller.send(health.sliced(20)).answer()) == 200;
        return answers;
    });
    EXPECT_EQ(served, 10'200);
    EXPECT_TRUE(waitUntil([&] { return openFiles() <= filesBefore; }));
}

TEST_F(AutomationServerTest, runsOnWithoutATakenPortAndFreesItsOwn)
{
    AutomationServer second;
    second.start(*app, port);
    EXPECT_FALSE(second.port());
    server.stop();
    second.start(*app, port);
    EXPECT_EQ(statusOf(ask(request("GET /health"))), 200);
}

TEST_F(AutomationServerTest, replacesTheTokenThatAStrangerAtItsPortMayHaveBeenShown)
{
    token.set("");
    const QString shown = AutomationToken::loadOrCreateAuthToken();
    QTcpServer stranger;
    ASSERT_TRUE(stranger.listen(QHostAddress::LocalHost));
    const StrangersPorts ports;

    AutomationServer late;
    bool isAnnounced = false;
    late.onListening = [&] { isAnnounced = true; };
    late.start(*app, stranger.serverPort());
    finishBackgroundWork(*app);
    platform.time().advance(5s);
    EXPECT_FALSE(late.port() || isAnnounced);
    stranger.close();
    EXPECT_TRUE(waitUntil([&] {
        platform.time().advance(5s);
        return late.port().has_value();
    }));
    EXPECT_TRUE(isAnnounced);
    EXPECT_NE(AutomationToken::loadOrCreateAuthToken(), shown);
}

TEST_F(AutomationServerTest, keepsItsTokenInAPrivateFileOrLetsNobodyIn)
{
    const QString path = BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/automation.token"_L1;
    EXPECT_FALSE(QFile::exists(path));
    token.set("  ");
    ASSERT_TRUE(Files::replace(path, " 0123456789abcdef\n", Files::Readers::OwnerOnly));
    EXPECT_EQ(AutomationToken::loadOrCreateAuthToken(), u"0123456789abcdef"_s);
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ReadOther);
    EXPECT_NE(AutomationToken::loadOrCreateAuthToken(), u"0123456789abcdef"_s);

    ASSERT_TRUE(Files::replace(path, " 0123456789abcde\n"));
    const QString made = AutomationToken::loadOrCreateAuthToken();
    EXPECT_TRUE(made.contains(QRegularExpression(u"\\A[0-9A-F]{64}\\z"_s)));
    EXPECT_EQ(Files::read(path), made.toUtf8());
    EXPECT_EQ(QFile::permissions(path).toInt() & 0xff, 0);

    ASSERT_TRUE(QFile::remove(path) && QDir().mkdir(path));
    server.stop();
    server.start(*app, port);
    EXPECT_EQ(statusOf(ask(request("GET /health"))), 200);
    EXPECT_EQ(statusOf(ask(request("GET /v1/status"))), 401);
}

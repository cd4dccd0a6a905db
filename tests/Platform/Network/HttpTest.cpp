#include "Platform/Network/Http.h"
#include "Platform/Network/Proxies.h"
#include "Platform/Storage/Files.h"

#include "StrangersPorts.h"
#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QProcess>
#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslServer>
#include <QThread>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

struct Told
{
    QByteArrayList events;
    std::optional<HttpError> failure;
};

static QCoro::Task<Told> listen(Http::Request request, std::stop_token stop = {}, Http::LastEvent last = Http::LastEvent::MustBeClosed)
{
    Told told;
    QCORO_FOREACH(const auto &event, Http::events(request, stop, last)) {
        if (event)
            told.events << event->data;
        else
            told.failure = event.error();
    }
    co_return told;
}

TEST(Http, sendsARequestAndReadsTheAnswer)
{
    const TestServer server({{.headers = "Set-Cookie: id=7\r\nX-Request-Id: r1\r\n", .pieces = {"{\"ok\":", "true}"}}});
    const Http::Request request{.url = server.url().resolved(QUrl(u"run?a=%20b"_s)),
                                .headers = {{"Authorization", "Bearer k"}, {"Content-Type", "application/json"}},
                                .body = "{}"};
    const auto answer = wait(Http::send(request, {}));
    ASSERT_TRUE(answer) << answer.error().sentence.toStdString();
    EXPECT_EQ(answer->status, 200);
    EXPECT_EQ(answer->headers["x-request-id"], "r1");
    EXPECT_EQ(answer->body, "{\"ok\":true}");

    ASSERT_TRUE(wait(Http::send({.url = server.url()}, {})));
    ASSERT_EQ(server.requests().size(), 2);
    const TestRequest &sent = server.requests()[0];
    EXPECT_EQ(sent.method + ' ' + sent.path, "POST /run?a=%20b");
    EXPECT_EQ(sent.headers["authorization"], "Bearer k");
    EXPECT_EQ(sent.body, "{}");
    EXPECT_EQ(server.requests()[1].method, "GET");
    EXPECT_FALSE(server.requests()[1].headers.contains("cookie"));
    EXPECT_EQ(server.connections(), 1) << "the second request needs no new connection";
}

TEST(Http, keepsNoConnectionOnceTheAddressesOfTheComputerHaveChanged)
{
    if (!qEnvironmentVariableIsSet("OWN_NETWORK")) { // where it may change them
        const QStringList inside{u"--map-root-user"_s, u"--net"_s, u"sh"_s, u"-c"_s, u"ip link set lo up && OWN_NETWORK=1 \"$@\""_s, u"sh"_s};
        if (QProcess::execute(u"unshare"_s, inside + QStringList{u"true"_s}) != 0)
            GTEST_SKIP() << "no network of its own here";
        EXPECT_EQ(QProcess::execute(u"unshare"_s, inside + QStringList{QCoreApplication::applicationFilePath(),
                                                                       u"--gtest_filter=Http.keepsNoConnection*"_s}), 0);
        return;
    }
    const TestServer server("200 OK", "yes");
    TestServer slow({{.pieces = {"data: 1\n\n", "data: 2\n\n"}, .isHeld = true}});
    for (const char *change : {"add", "del"}) {
        ASSERT_TRUE(wait(Http::send({.url = server.url()}, {})));
        auto stream = listen({.url = slow.url()});
        const qsizetype before = slow.requests().size();
        ASSERT_TRUE(waitUntil([&] { return slow.requests().size() > before; }));
        const QPointer kept = server.server().findChildren<QTcpSocket *>().constLast();
        ASSERT_EQ(QProcess::execute(u"ip"_s, {u"address"_s, QString::fromUtf8(change), u"10.7.0.1/32"_s, u"dev"_s, u"lo"_s}), 0);
        ASSERT_TRUE(wait(Http::send({.url = server.url()}, {})));
        EXPECT_NE(server.server().findChildren<QTcpSocket *>().constLast(), kept);
        slow.release();
        EXPECT_EQ(wait(std::move(stream)).events, (QByteArrayList{"1", "2"})) << "what still arrives goes on";
    }
}

TEST(Http, holdsNothingBackOnAConnectionThatIsUsedAgain)
{
    const TestServer server({{.pieces = {"yes"}}});
    ASSERT_TRUE(wait(Http::send({.url = server.url(), .body = "{}"}, {})));
    int connections = 0;
    for (int descriptor = 0; descriptor < 1024; ++descriptor) {
        sockaddr_in peer{};
        socklen_t size = sizeof peer;
        if (::getpeername(descriptor, reinterpret_cast<sockaddr *>(&peer), &size) != 0
            || peer.sin_port != htons(server.server().serverPort()))
            continue;
        int isPrompt = 0;
        socklen_t width = sizeof isPrompt;
        EXPECT_EQ(::getsockopt(descriptor, IPPROTO_TCP, TCP_NODELAY, &isPrompt, &width), 0);
        EXPECT_TRUE(isPrompt);
        ++connections;
    }
    EXPECT_EQ(connections, 1);
}

TEST(Http, keepsWhatAServerSaysWhenItRefuses)
{
    const QByteArray cases[] = {"401 Unauthorized", "404 Not Found", "429 Too Many Requests", "529 Overloaded"};
    for (const QByteArray &status : cases) {
        const TestServer server({{.status = status,
                                  .headers = "Retry-After: 17\r\nWWW-Authenticate: Basic realm=\"x\"\r\n",
                                  .pieces = {"{\"error\":", "{}}"}}});
        const auto answer = wait(Http::send({.url = server.url()}, {}));
        const Told told = wait(listen({.url = server.url()}));
        ASSERT_FALSE(answer);
        ASSERT_TRUE(told.failure && told.events.isEmpty());
        for (const HttpError &error : {answer.error(), *told.failure}) {
            EXPECT_EQ(error.kind, HttpError::Refused);
            EXPECT_EQ(error.answer.status, status.first(3).toInt());
            EXPECT_EQ(error.answer.headers["retry-after"], "17");
            EXPECT_EQ(error.answer.body, "{\"error\":{}}");
        }
    }
}

TEST(Http, saysWhyNoAnswerCame)
{
    const QList<QByteArray> slowly(300, "x");
    const QList<QByteArray> tooMuch(33, QByteArray(Http::largestBody / 32, 'x'));
    const struct { std::chrono::milliseconds limit; TestAnswer answer; HttpError::Kind kind; QString sentence; } cases[] = {
        {100ms, {.status = "", .end = TestAnswer::Hanging}, HttpError::TimedOut, u"The server at HERE did not answer within 0.1 seconds."_s},
        {100ms, {.pieces = {"half"}, .end = TestAnswer::Hanging}, HttpError::TimedOut, u"The server at HERE did not answer within 0.1 seconds."_s},
        {3s, {.pieces = slowly, .pause = 30ms}, HttpError::TimedOut, u"The server at HERE did not finish its answer within 6 seconds."_s},
        {1min, {.pieces = {"half"}, .end = TestAnswer::Broken}, HttpError::Disconnected, u"The server at HERE broke off before its answer was complete."_s},
        {20s, {.pieces = tooMuch}, HttpError::Oversized, u"The answer of HERE is too large."_s},
    };
    for (const auto &[limit, answer, kind, sentence] : cases) {
        const TestServer server({answer});
        QUrl url = server.url().resolved(QUrl(u"?key=secret"_s));
        url.setUserInfo(u"secret"_s);
        auto request = Http::send({.url = url, .limit = limit}, {});
        // On a busy machine the largest body takes longer than one wait. The request ends by its own limit.
        while (!waitUntil([&request] { return request.isReady(); })) {}
        const auto result = wait(std::move(request));
        ASSERT_FALSE(result) << sentence.toStdString();
        EXPECT_EQ(result.error().kind, kind);
        EXPECT_EQ(result.error().answer.status, 0);
        EXPECT_EQ(result.error().sentence, QString(sentence).replace(u"HERE"_s, server.url().authority()));
    }

    const TestServer posing("200 OK", "");
    {
        const StrangersPorts ports;
        for (const auto &host : {u"127.0.0.1"_s, u"0.0.0.0"_s, u"localhost."_s}) {
            QUrl url = posing.url();
            url.setHost(host);
            EXPECT_EQ(wait(Http::send({.url = url, .body = "What I said"}, {})).error().kind, HttpError::Unsendable);
        }
    }

    const QUrl nobody = TestServer("200 OK", "").url();
    EXPECT_EQ(wait(Http::send({.url = nobody}, {})).error().kind, HttpError::Unreachable);
}

TEST(Http, refusesRequestsThatCouldDoHarm)
{
    const TestServer server("200 OK", "");
    const Http::Request cases[] = {
        {.url = QUrl(u"file:///etc/hostname"_s)},
        {.url = QUrl(u"localhost:11434/v1"_s)},
        {.url = QUrl(u"http://localhost:114344/v1"_s)},
        {.url = server.url(), .headers = {{"Authorization", "Bearer k\r\nX-Admin: 1"}}},
    };
    for (const Http::Request &request : cases)
        EXPECT_EQ(wait(Http::send(request, {})).error().kind, HttpError::Unsendable) << request.url.toString().toStdString();
    EXPECT_TRUE(server.requests().isEmpty());
}

TEST(Http, neverRepeatsAPostThatMayHaveBeenCarriedOut)
{
    const TestServer server({{.status = "", .end = TestAnswer::Broken}});
    const auto answer = wait(Http::send({.url = server.url(), .headers = {{"Content-Type", "text/plain"}}, .body = "run"}, {}));
    EXPECT_EQ(answer.error().kind, HttpError::Disconnected);
    EXPECT_EQ(server.requests().size(), 1);
}

TEST(Http, followsRedirectsOnlyToTheSameServer)
{
    const TestServer other("200 OK", "");
    const TestServer server({{.status = "302 Found", .headers = "Location: /v1/models\r\n"},
                             {},
                             {.status = "307 Temporary Redirect", .headers = "Location: " + other.url().toEncoded() + "\r\n"}});
    Http::Request request{.url = server.url(), .headers = {{"Authorization", "Bearer k"}, {"Content-Type", "text/plain"}}};
    EXPECT_TRUE(wait(Http::send(request, {})));
    ASSERT_EQ(server.requests().size(), 2);
    EXPECT_EQ(server.requests()[1].path, "/v1/models");

    for (const QByteArray &body : {QByteArray(), QByteArray("{}")}) {
        request.body = body;
        const auto away = wait(Http::send(request, {}));
        ASSERT_FALSE(away);
        EXPECT_EQ(away.error().kind, HttpError::Refused);
        EXPECT_EQ(away.error().answer.headers["location"], other.url().toEncoded());
    }
    EXPECT_TRUE(other.requests().isEmpty());
}

TEST(Http, stopsAtAnyMoment)
{
    const TestServer server({{.status = "", .end = TestAnswer::Hanging}});
    std::stop_source stop;
    bool isOver = false;
    QCoro::connect(Http::send({.url = server.url()}, stop.get_token()), &server.server(), [&](const auto &answer) {
        isOver = true;
        EXPECT_EQ(answer.error().kind, HttpError::Cancelled);
    });
    ASSERT_TRUE(waitUntil([&] { return !server.requests().isEmpty(); }));

    stop.request_stop();
    EXPECT_FALSE(isOver) << "whoever stops a request is still at work";
    EXPECT_TRUE(waitUntil([&] { return isOver && server.connections() == 0; }));

    EXPECT_EQ(wait(Http::send({.url = server.url()}, stop.get_token())).error().kind, HttpError::Cancelled);
    EXPECT_EQ(wait(listen({.url = server.url()}, stop.get_token())).failure->kind, HttpError::Cancelled);
    EXPECT_EQ(server.requests().size(), 1);
}

TEST(Http, asksLocalServersWithoutTheProxy)
{
    const TestPlatform platform;
    const TestServer server("200 OK", "");
    const TestServer proxy("200 OK", "");
    qputenv("http_proxy", proxy.url().toEncoded().replace("//", "//me:secret@"));
    const auto local = wait(Http::send({.url = server.url()}, {}));
    const auto remote = wait(Http::send({.url = QUrl(u"http://seeds.invalid/"_s)}, {}));
    qunsetenv("http_proxy");
    EXPECT_TRUE(local && remote);
    EXPECT_EQ(server.requests().size(), 1);
    ASSERT_EQ(proxy.requests().size(), 1);
    EXPECT_EQ(proxy.requests()[0].path, "http://seeds.invalid/");
    EXPECT_EQ(proxy.requests()[0].headers["proxy-authorization"], "Basic bWU6c2VjcmV0");
}

TEST(Http, readsTheProxyAsOtherToolsDo)
{
    TestPlatform platform;
    const struct { const char *name, *value, *exceptions; QString server, proxy; } cases[] = {
        {"HTTPS_PROXY", "proxy:3128", "", u"https://seeds.example"_s, u"proxy:3128"_s},
        {"https_proxy", "10.0.0.1:3128", "", u"https://seeds.example"_s, u"10.0.0.1:3128"_s},
        {"ALL_PROXY", "socks5://proxy", "", u"https://seeds.example"_s, u"proxy:1080"_s},
        {"all_proxy", "me:secret@proxy:3128", "", u"http://seeds.example"_s, u"proxy:3128"_s},
        {"https_proxy", "proxy:3128", "other.example, garden.example", u"https://llm.garden.example"_s, u":0"_s},
        {"https_proxy", "proxy:3128", ".garden.example,10.0.0.0/8", u"https://10.1.2.3"_s, u":0"_s},
        {"https_proxy", "proxy:3128", "garden.example", u"https://mygarden.example"_s, u"proxy:3128"_s},
    };
    for (const auto &[name, value, exceptions, server, expected] : cases) {
        const TestVariable variable(name, value), excepted("no_proxy", exceptions);
        const auto proxy = platform.shared<Proxies>().proxyFor(QUrl(server));
        ASSERT_TRUE(proxy) << name;
        EXPECT_EQ(proxy->hostName() + u':' + QString::number(proxy->port()), expected) << value << ' ' << exceptions;
    }
}

TEST(Http, namesTheProxyThatDoesNotAnswer)
{
    const TestPlatform platform;
    const TestVariable excepted("no_proxy", "");
    const struct { const char *proxy; QString server; } cases[] = {
        {"http://me:secret@127.0.0.1:1", u"https://seeds.invalid/"_s},
        {"http://me:secret@127.0.0.1:1", u"http://seeds.invalid/"_s},
        {"https://me:secret@127.0.0.1:1", u"https://seeds.invalid/"_s},
        {"https://me:secret@127.0.0.1:1", u"http://seeds.invalid/"_s},
        {"http://me:secret@office.invalid:1", u"https://seeds.invalid/"_s},
    };
    for (const auto &[proxy, server] : cases) {
        const TestVariable variable("all_proxy", proxy);
        EXPECT_EQ(wait(Http::send({.url = QUrl(server)}, {})).error().sentence,
                  u"The proxy %1 lets nothing through to seeds.invalid."_s.arg(QString::fromLatin1(proxy).section(u'@', 1)));
    }
}

/// Makes the search for proxies run a script; returns its path.
static QString searchWith(TestPlatform &platform, const QByteArray &script)
{
    const QString path = platform.folders.home + "/finder"_L1;
    EXPECT_TRUE(Files::replace(path, "#!/bin/sh\n" + script));
    QFile::setPermissions(path, QFile::ReadOwner | QFile::ExeOwner);
    platform.shared<Proxies>().finder = path;
    return path;
}

TEST(Http, goesOnWhileAProxyIsSearched)
{
    TestPlatform platform;
    const TestServer server("200 OK", "");
    const TestServer proxy("200 OK", "");
    const QString path = searchWith(platform, "echo $1 >>$0.log; until [ -e $0.go ]; do sleep 0.01; done; echo " + proxy.url().toEncoded());

    const Http::Request request{.url = QUrl(u"http://key@seeds.invalid/?key"_s)};
    std::optional<Result<HttpAnswer, HttpError>> patient;
    std::optional<Result<HttpAnswer, HttpError>> stopped;
    std::stop_source stop;
    QCoro::connect(Http::send(request, {}), &proxy.server(), [&](const auto &answer) { patient = answer; });
    QCoro::connect(Http::send(request, stop.get_token()), &proxy.server(), [&](const auto &answer) { stopped = answer; });
    EXPECT_EQ(wait(Http::send({.url = request.url, .limit = 50ms}, {})).error().kind, HttpError::TimedOut);
    EXPECT_EQ(wait(Http::send({.url = request.url, .limitInAll = 50ms}, {})).error().kind, HttpError::TimedOut);
    EXPECT_TRUE(wait(Http::send({.url = server.url()}, {})));
    stop.request_stop();
    ASSERT_TRUE(waitUntil([&] { return stopped.has_value(); }));
    EXPECT_EQ(stopped->error().kind, HttpError::Cancelled);
    EXPECT_FALSE(patient);

    ASSERT_TRUE(Files::replace(path + ".go"_L1, ""));
    ASSERT_TRUE(waitUntil([&] { return patient.has_value(); }));
    EXPECT_TRUE(*patient);
    EXPECT_TRUE(wait(Http::send(request, {})));
    EXPECT_EQ(proxy.requests().size(), 2);
    QFile log(path + ".log"_L1);
    ASSERT_TRUE(log.open(QFile::ReadOnly));
    EXPECT_EQ(log.readAll(), "http://seeds.invalid/\n") << "one search serves all, and is told no secrets";
}

TEST(Http, endsWithThePlatformWhileAProxyIsSearched)
{
    auto platform = std::make_unique<TestPlatform>();
    const QString path = searchWith(*platform, "touch $0.log; exec sleep 600");
    auto answer = Http::send({.url = QUrl(u"http://seeds.invalid/"_s), .limit = 500ms}, {});
    ASSERT_TRUE(waitUntil([&] { return QFile::exists(path + ".log"_L1); }));
    const QDeadlineTimer soon(patience);
    platform.reset();
    EXPECT_FALSE(soon.hasExpired());
    EXPECT_EQ(wait(std::move(answer)).error().kind, HttpError::TimedOut);
}

TEST(Http, trustsOnlyKnownCertificates)
{
    const QSslCertificate certificate(R"(-----BEGIN CERTIFICATE-----
MIIBXTCCAQKgAwIBAgIBATAKBggqhkjOPQQDAjAUMRIwEAYDVQQDDAkxMjcuMC4w
LjEwIBcNMDAwMTAxMDAwMDAwWhgPMjEwMDAxMDEwMDAwMDBaMBQxEjAQBgNVBAMM
CTEyNy4wLjAuMTBZMBMGByqGSM49AgEGCCqGSM49AwEHA0IABIGwhcG9mC/CdPZM
TvzsTiFgQO0bZ9Mddkb1jchR2AdBz4QxF6PTF4IhFBgk/xh8LVGTv7ry0kOO8lPd
y/sI116jQzBBMA8GA1UdEQQIMAaHBH8AAAEwDwYDVR0TAQH/BAUwAwEB/zAdBgNV
HQ4EFgQU82eVK+Xh7LZyPwGLZBVw039C/vswCgYIKoZIzj0EAwIDSQAwRgIhAJ4k
fL9dIYHEqUUEqEuiLyKf78zq22j+RFIfuKF4wPd1AiEA/P+PaCPEnQylyxtWg2e2
PE6cPFA7sLINp+YbhpDOsNc=
-----END CERTIFICATE-----)");
    // This key was made for the test; it opens nothing else.
    const QSslKey key(R"(-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQg1GZinkbKTmAytnIl
8pOizGPKTWp/8UnBI8xKc2hlgQWhRANCAASBsIXBvZgvwnT2TE787E4hYEDtG2fT
HXZG9Y3IUdgHQc+EMRej0xeCIRQYJP8YfC1Rk7+68tJDjvJT3cv7CNde
-----END PRIVATE KEY-----)", QSsl::Ec);
    const auto ask = [&](TestServer &server) {
        QUrl url = server.url();
        url.setScheme(u"https"_s);
        return wait(Http::send({.url = url}, {}));
    };
    const auto secure = [&] {
        QSslConfiguration own = QSslConfiguration::defaultConfiguration();
        own.setLocalCertificate(certificate);
        own.setPrivateKey(key);
        auto server = std::make_unique<QSslServer>();
        server->setSslConfiguration(own);
        return server;
    };
    const QSslConfiguration before = QSslConfiguration::defaultConfiguration();

    TestServer stranger({{}}, secure());
    const auto unknown = ask(stranger);
    EXPECT_EQ(unknown.error().kind, HttpError::Untrusted);
    EXPECT_EQ(unknown.error().sentence,
              u"There is no secure connection to %1. The certificate is self-signed, and untrusted."_s.arg(stranger.url().authority()));
    EXPECT_TRUE(stranger.requests().isEmpty());

    QSslConfiguration trusting = before;
    trusting.addCaCertificate(certificate);
    QSslConfiguration::setDefaultConfiguration(trusting);
    TestServer friendly({{}}, secure());
    const auto known = ask(friendly);
    EXPECT_TRUE(known) << known.error().sentence.toStdString();

    const TestPlatform platform;
    TestServer proxy({{}}, secure());
    QUrl address = proxy.url();
    address.setScheme(u"https"_s);
    const TestVariable variable("http_proxy", address.toEncoded());
    EXPECT_TRUE(wait(Http::send({.url = QUrl(u"http://seeds.invalid/"_s)}, {})));
    ASSERT_EQ(proxy.requests().size(), 1);
    EXPECT_EQ(proxy.requests()[0].path, "http://seeds.invalid/");
    QSslConfiguration::setDefaultConfiguration(before);
}

TEST(HttpEvents, arriveWhileTheServerGoesOn)
{
    const TestServer server({{.pieces = {"data: Sow the b", "eans\n\ndata: in May\n\ndata: or", " June\n\n"}, .end = TestAnswer::Hanging}});
    const auto firstTwo = [](QUrl url) -> QCoro::Task<QByteArrayList> {
        QByteArrayList texts;
        QCORO_FOREACH(const auto &event, Http::events({.url = url}, {})) {
            texts << event->data;
            if (texts.size() == 2)
                break;
        }
        co_return texts;
    };
    EXPECT_EQ(wait(firstTwo(server.url())), (QByteArrayList{"Sow the beans", "in May"}));
    EXPECT_TRUE(waitUntil([&] { return server.connections() == 0; })) << "leaving the loop closes the connection";
}

TEST(HttpEvents, endWithTheReasonWhenTheyDoNotEndWell)
{
    const struct { TestAnswer answer; QByteArrayList events; std::optional<HttpError::Kind> failure; } cases[] = {
        {{.pieces = {"data: a\n\ndata: b\n\ndata: cut"}}, {"a", "b"}, std::nullopt},
        {{.pieces = {"data: a\n\ndata: b\n\n"}, .end = TestAnswer::Hanging}, {"a", "b"}, HttpError::TimedOut},
        {{.pieces = {"data: a\n\ndata: b\n\n"}, .end = TestAnswer::Broken}, {"a", "b"}, HttpError::Disconnected},
        {{.headers = "Content-Type: application/json\r\n", .pieces = {"{\"error\":{}}"}}, {}, HttpError::Refused},
        {{.headers = "Content-Type: text/html; charset=utf-8\r\n", .pieces = {"<p>Sign in first"}}, {}, HttpError::Refused},
    };
    for (const auto &[answer, events, failure] : cases) {
        const TestServer server({answer});
        const Told told = wait(listen({.url = server.url(), .limit = answer.end == TestAnswer::Hanging ? 3s : patience}));
        EXPECT_EQ(told.events, events);
        EXPECT_EQ(told.failure ? std::optional(told.failure->kind) : std::nullopt, failure);
    }

    const TestServer server({cases[0].answer});
    const Told told = wait(listen({.url = server.url()}, {}, Http::LastEvent::MayBeOpen));
    EXPECT_EQ(told.events, (QByteArrayList{"a", "b", "cut"}));
}

TEST(HttpEvents, areKeptWhileTheirReaderIsBusy)
{
    const TestServer server({{.pieces = {"data: a\n\n", "data: b\n\n"}, .pause = 5ms, .end = TestAnswer::Hanging}});
    const auto readSlowly = [](const TestServer *server) -> QCoro::Task<Told> {
        Told told;
        QCORO_FOREACH(const auto &event, Http::events({.url = server->url(), .limit = 3s}, {})) {
            if (event)
                told.events << event->data;
            else
                told.failure = event.error();
            EXPECT_TRUE(waitUntil([server] { return server->connections() == 0; }));
        }
        co_return told;
    };
    const Told told = wait(readSlowly(&server));
    EXPECT_EQ(told.events, (QByteArrayList{"a", "b"}));
    EXPECT_EQ(told.failure->kind, HttpError::TimedOut);
}

TEST(HttpEvents, waitForTheirReaderInsteadOfFillingTheMemory)
{
    const QByteArray event = "data: " + QByteArray(256 * 1024, 'a') + "\n\n";
    constexpr int count = 160;
    const TestServer server({{.pieces = QList<QByteArray>(count, event)}});
    const auto readSlowly = [](const TestServer *server) -> QCoro::Task<int> {
        int events = 0;
        QCORO_FOREACH(const auto &event, Http::events({.url = server->url(), .body = "{}"}, {})) {
            EXPECT_TRUE(event);
            if (++events > 1)
                continue;
            // All that the server can send while nobody reads: what the program keeps, and what the system does.
            const auto waiting = [server] {
                const auto sockets = server->server().findChildren<QTcpSocket *>();
                return sockets.isEmpty() ? 0 : sockets.first()->bytesToWrite();
            };
            qint64 before = -1;
            EXPECT_TRUE(waitUntil([&] {
                QThread::msleep(100);
                const qint64 now = waiting();
                return std::exchange(before, now) == now && now > 10 * event->data.size();
            }));
        }
        co_return events;
    };
    EXPECT_EQ(wait(readSlowly(&server)), count) << "and then all of it comes";
}

TEST(HttpEvents, leaveTheirConnectionToTheNextRequest)
{
    const TestServer server({{.pieces = {"data: [DONE]\n\n", ""}, .pause = 1ms}}); // the end comes a little later
    int connections = 0;
    QObject::connect(&server.server(), &QTcpServer::pendingConnectionAvailable, [&] { ++connections; });
    const auto readToLastEvent = [](QUrl url) -> QCoro::Task<bool> {
        QCORO_FOREACH(const auto &event, Http::events({.url = url}, {}))
            co_return bool(event);
        co_return false;
    };
    for (int i = 0; i < 20; ++i)
        EXPECT_TRUE(wait(readToLastEvent(server.url())));
    EXPECT_LT(connections, 10);
}

TEST(HttpEvents, stopBetweenTwoOfOnePiece)
{
    const TestServer server({{.pieces = {"data: a\n\ndata: b\n\n"}}});
    const auto stopAfterOne = [](QUrl url) -> QCoro::Task<Told> {
        std::stop_source stop;
        Told told;
        QCORO_FOREACH(const auto &event, Http::events({.url = url}, stop.get_token())) {
            if (event)
                told.events << event->data;
            else
                told.failure = event.error();
            stop.request_stop();
        }
        co_return told;
    };
    const Told told = wait(stopAfterOne(server.url()));
    EXPECT_EQ(told.events, QByteArrayList{"a"});
    EXPECT_EQ(told.failure->kind, HttpError::Cancelled);
}

TEST(HttpEvents, leaveRoomForOtherRequests)
{
    const TestServer server({{.pieces = {"data: a\n\n"}, .end = TestAnswer::Hanging}});
    std::stop_source stop;
    std::vector<QCoro::Task<Told>> streams;
    for (int i = 0; i < 20; ++i)
        streams.push_back(listen({.url = server.url()}, stop.get_token()));
    EXPECT_TRUE(waitUntil([&] { return server.requests().size() == 20; }));
    stop.request_stop();
    for (QCoro::Task<Told> &stream : streams)
        EXPECT_EQ(wait(std::move(stream)).failure->kind, HttpError::Cancelled);
}

TEST(HttpEvents, mayBeManyAtOnce)
{
    constexpr int count = 50'000;
    const TestServer server("200 OK", QByteArray("data: x\n\n").repeated(count));
    EXPECT_EQ(wait(listen({.url = server.url()})).events.size(), count);
}

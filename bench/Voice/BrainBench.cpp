#include "Agent/Loop/RivuderoToolLoop.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Platform.h"
#include "Voice/Brains/ChatCompletionsClient.h"

#include <QEventLoop>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>

#include <benchmark/benchmark.h>

#include <atomic>
#include <ctime>
#include <future>
#include <thread>

using namespace Qt::StringLiterals;
using Steady = std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

namespace {

/// Servers send each event as one, and Qt hands each to the main thread by itself.
QByteArray chunk(const QByteArray &content)
{
    return QByteArray::number(content.size(), 16) + "\r\n" + content + "\r\n";
}

/// Unlike the time of day, it stands still while other programs have the processor.
Milliseconds workOfThisThread()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

const QByteArray word = R"(data: {"id":"chatcmpl-1","object":"chat.completion.chunk","created":1797757200,)"
                        R"("model":"local","choices":[{"index":0,"delta":{"content":" garlic"},"finish_reason":null}]})"
                        "\n\n";

/// A model server on a thread of its own, so that the main thread does only what the program would.
class LocalBrain
{
public:
    /// Every answer is `piece`, so many times.
    explicit LocalBrain(int pieces, const QByteArray &piece = word)
    {
        m_answer = "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n" + chunk(piece).repeated(pieces)
            + chunk("data: [DONE]\n\n") + chunk({});
        m_thread = std::jthread([this](const std::stop_token &stop) { serve(stop); });
        const QString address = u"http://127.0.0.1:%1/v1"_s.arg(m_port.get_future().get());
        m_brain = {.provider = LLMProvider::Local, .model = u"local"_s, .baseURL = address};
    }

    void ask(benchmark::State &state, std::function<void()> onFirstDelta = {})
    {
        if (state.error_occurred())
            return;
        const ChatCompletionsClient::Request request{.onFirstDelta = std::move(onFirstDelta), .brain = m_brain};
        QCoro::waitFor(
            ChatCompletionsClient::chatBody(request).then([&state](const ChatCompletionsClient::ChatResult &reply) {
                if (!reply)
                    state.SkipWithError(qPrintable(reply.error().sentence));
            }));
    }

    const ChatCompletionsClient::Brain &snapshot() const { return m_brain; }

    std::atomic<Steady::time_point> firstByteAt;
    std::atomic<int> connections = 0;

private:
    void serve(const std::stop_token &stop)
    {
        QEventLoop loop; // first: without it, nobody watches the sockets of this thread
        QTcpServer server;
        server.listen(QHostAddress::LocalHost);
        m_port.set_value(server.serverPort());
        QObject::connect(&server, &QTcpServer::newConnection, [&] {
            ++connections;
            QTcpSocket *socket = server.nextPendingConnection();
            QObject::connect(socket, &QTcpSocket::readyRead, [this, socket] {
                const QByteArray request = socket->readAll();
                if (request.startsWith("GET ")) // what the model can do
                    socket->write("HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n");
                if (!request.endsWith('}')) // the end of the question
                    return;
                firstByteAt = Steady::now();
                socket->write(m_answer);
            });
        });
        const std::stop_callback onStop(
            stop, [&loop] { QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection); });
        loop.exec();
    }

    Platform m_platform{std::make_unique<SystemClock>()};
    QByteArray m_answer;
    std::promise<quint16> m_port;
    ChatCompletionsClient::Brain m_brain;
    std::jthread m_thread;
};

} // namespace

/// From the server's first byte to the callback: under 5 ms, and all questions over one connection.
static void firstPieceOfAReply(benchmark::State &state)
{
    LocalBrain brain(20);
    for (auto _ : state) {
        brain.ask(state, [&] {
            state.SetIterationTime(std::chrono::duration<double>(Steady::now() - brain.firstByteAt.load()).count());
        });
    }
    state.counters["connections"] = brain.connections.load();
}
BENCHMARK(firstPieceOfAReply)->UseManualTime()->Iterations(200)->Unit(benchmark::kMillisecond);

/// The longest that a timer of the main thread has to wait during `work`: under 16 ms, a frame.
static void measureStalls(benchmark::State &state, const std::function<void()> &work)
{
    work(); // the first request of a process loads Qt's network plug-ins

    Milliseconds longestStall{};
    Milliseconds longestWork{};
    auto lastTick = Steady::now();
    auto workAtLastTick = workOfThisThread();
    QTimer frames;
    frames.setTimerType(Qt::PreciseTimer);
    frames.callOnTimeout([&] {
        const auto now = Steady::now();
        longestStall = std::max<Milliseconds>(longestStall, now - std::exchange(lastTick, now));
        const auto worked = workOfThisThread();
        longestWork = std::max(longestWork, worked - std::exchange(workAtLastTick, worked));
    });
    frames.start(1);
    for (auto _ : state)
        work();
    state.counters["longestStallMs"] = longestStall.count();
    state.counters["longestWorkMs"] = longestWork.count();
}

static void replyOf20000Pieces(benchmark::State &state)
{
    LocalBrain brain(20'000);
    measureStalls(state, [&] { brain.ask(state); });
}
BENCHMARK(replyOf20000Pieces)->UseRealTime()->Iterations(5)->Unit(benchmark::kMillisecond);

/// Two rounds of 32 calls, each of which answers with a megabyte, until the loop notices the repetition.
static void toolLoopWithHugeResults(benchmark::State &state)
{
    QByteArrayList calls;
    while (calls.size() < 32)
        calls << R"({"function":{"name":"read_day_recap"}})";
    LocalBrain brain(1, R"(data: {"choices":[{"delta":{"tool_calls":[)" + calls.join(',') + "]}}]}\n\n");
    const QString megabyte = u"a line of the day’s recap\n"_s.repeated(40'000);
    const auto ready = [](QString text) -> QCoro::Task<QString> { co_return text; };
    const RivuderoToolLoop::Request request{.host = {.turnContext = [&] { return ready({}); },
                                                     .dayRecap = [&](int, int) { return ready(megabyte); },
                                                     .sessionWorkspace = [] { return QString(); }},
                                            .origin = ChatTurnOrigin::LocalTyping};
    measureStalls(state, [&] {
        if (!QCoro::waitFor(RivuderoToolLoop::run(request, {brain.snapshot()})).display.contains(u"Same tool batch"))
            state.SkipWithError("The loop did not run its rounds.");
    });
}
BENCHMARK(toolLoopWithHugeResults)->UseRealTime()->Iterations(5)->Unit(benchmark::kMillisecond);

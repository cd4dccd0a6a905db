#include "App/Turn/ChatTurns.h"
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Storage/Files.h"
#include "Settings/ToolSettings.h"

#include "BackgroundWork.h"
#include "Home/GeneratedHome.h"
#include "ScriptedBrain.h"
#include "ShownView.h"

#include <QElapsedTimer>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Role = OrchestratorChatMessage::Role;

namespace {

/// A chat of twenty lines on screen, and sixty running sessions with 30 MB of transcripts, which a turn scans.
/// Not all of them get a card; the counter "cards" says how many do.
struct ShownChat : ShownView
{
    ChatState &chat = *app.chat();
    GeneratedHome home{platform.folders.home};

    ShownChat()
    {
        platform.processes = std::make_unique<LinuxProcesses>();
        const QDateTime now = QDateTime::currentDateTimeUtc();
        home.fill({.sessions = 60, .live = 60, .bytes = 30'000'000, .span = 15min, .now = now});
        platform.time().advance(now - platform.clock->now());
        QCoro::waitFor(app.sessions()->refreshSessionsAndWait(Force::Yes));

        const QString answer = u"The importer now goes by the day of departure. "_s.repeated(8);
        for (int line = 0; line < 20; ++line)
            chat.appendOrchestratorChat(line % 2 ? Role::Assistant : Role::User, line % 2 ? answer : u"And then?"_s);
        BrillhavenSettings::verificationAutoTrigger.set(false);
        show("Style/UsualGlyphs.qml"_L1, {520, 360}); // the island draws them soon after the launch
        show("Chat/ChatTranscriptFeed.qml"_L1, {520, 360});
    }

    ~ShownChat() { finishBackgroundWork(app); }

    void send(const QString &text)
    {
        chat.setChatInputDraft(text);
        chat.sendOrchestratorChat();
    }

    template<typename Condition>
    static void waitUntil(Condition condition)
    {
        while (!condition())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

    void awaitEndOfTurn()
    {
        waitUntil([this] { return !chat.isChatBusy(); });
        awaitFrame();
    }
};

double secondsOf(const QElapsedTimer &time)
{
    return double(time.nsecsElapsed()) / 1e9;
}

double longestStall(ShownChat &shown, const QString &request)
{
    double longest = 0;
    QElapsedTimer sinceBeat;
    QTimer beat;
    beat.callOnTimeout([&] {
        longest = std::max(longest, secondsOf(sinceBeat));
        sinceBeat.start();
    });
    // The bubble's batches go by the clock, and may outlast the turn.
    int ticks = 0;
    QTimer tick;
    tick.callOnTimeout([&] {
        shown.platform.time().advance(10ms);
        ++ticks;
    });
    tick.start(10ms);
    sinceBeat.start();
    beat.start(0);
    shown.send(request);
    shown.awaitEndOfTurn();
    shown.waitUntil([&ticks, end = ticks + 40] { return ticks >= end; });
    return longest;
}

} // namespace

/// Until the first byte reaches the server. At most 30 ms. On a connection that is used again, what follows the first
/// 16 kB waits for a delayed acknowledgement, as Qt lets nobody set TCP_NODELAY: see the counter "wholeMs".
static void returnToRequest(benchmark::State &state, const QString &question)
{
    ShownChat shown;
    const TestServer server({Brain::says("Here is one.")});
    Brain::choose(server);
    QElapsedTimer time;
    std::optional<double> firstByte;
    QObject::connect(&server.server(), &QTcpServer::pendingConnectionAvailable, [&] {
        for (QTcpSocket *socket : server.server().findChildren<QTcpSocket *>())
            QObject::connect(socket, &QTcpSocket::readyRead, [&] { firstByte = firstByte.value_or(secondsOf(time)); });
    });
    double whole = 0;
    for (auto _ : state) {
        shown.platform.time().advance(30s); // what the last scan found is stale
        finishBackgroundWork(shown.app);
        const qsizetype before = server.requests().size();
        firstByte.reset();
        time.start();
        shown.send(question);
        shown.waitUntil([&] { return server.requests().size() > before; });
        whole += secondsOf(time);
        state.SetIterationTime(firstByte.value_or(secondsOf(time)));
        shown.awaitEndOfTurn();
    }
    state.counters["wholeMs"] = benchmark::Counter(1000 * whole, benchmark::Counter::kAvgIterations);
    state.counters["cards"] = double(shown.app.sessions()->agentSessions().size());
}
BENCHMARK_CAPTURE(returnToRequest, plain, u"tell me a joke"_s)
    ->UseManualTime()
    ->Iterations(20)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(returnToRequest, withTranscripts, u"what are we working on"_s)
    ->UseManualTime()
    ->Iterations(20)
    ->Unit(benchmark::kMillisecond);

/// All that a service reads, in its order.
static QByteArray promptOf(const TestRequest &request)
{
    const QJsonObject body = Json::parse(request.body).toObject();
    QByteArray prompt = Json::text(body["tools"_L1]);
    for (const QJsonValue message : body["messages"_L1].toArray())
        prompt += Json::text(message);
    return prompt;
}

/// Services keep what they have read up to the first difference, so at most a tenth may stand behind that.
static void nextQuestion(benchmark::State &state)
{
    ShownChat shown;
    const TestServer server(
        {Brain::says({u"Because the sea mirrors the sky, and the sky scatters blue. "_s.repeated(6)})});
    Brain::choose(server);
    double most = 0;
    for (auto _ : state) {
        QByteArray former;
        for (const char *question : {"why is the sea blue", "and why is it green near the coast", "who found that out",
                                     "thanks, is there a good book on it"}) {
            shown.platform.time().advance(1min);
            shown.send(QString::fromUtf8(question));
            shown.awaitEndOfTurn();
            const QByteArray prompt = promptOf(server.requests().constLast());
            const auto change = std::ranges::mismatch(prompt, former).in1;
            if (!former.isEmpty())
                most = std::max(most, 100.0 * double(prompt.end() - change) / double(prompt.size()));
            former = prompt;
        }
    }
    state.counters["changedPercentOfThePrompt"] = most;
}
BENCHMARK(nextQuestion)->Iterations(1)->Unit(benchmark::kMillisecond);

/// From a piece that finds its bubble rested to the frame that shows it. At most one frame.
static void pieceToScreen(benchmark::State &state)
{
    ShownChat shown;
    const OpenAnswer answer = shown.chat.openAnswer(ChatTurnOrigin::LocalTyping);
    for (auto _ : state) {
        QEventLoop pause;
        QTimer::singleShot(40ms, &pause, [&] {
            shown.platform.time().advance(40ms);
            pause.quit();
        });
        pause.exec();

        QElapsedTimer time;
        time.start();
        shown.chat.appendStreamingAssistantDelta(u"one more piece "_s);
        shown.awaitFrame();
        state.SetIterationTime(secondsOf(time));
    }
}
BENCHMARK(pieceToScreen)->UseManualTime()->Iterations(100)->Unit(benchmark::kMillisecond);

/// The longest that a timer of the main thread has to wait, frames included. At most 16 ms, a frame.
static void longestStallOfATurnWithTools(benchmark::State &state)
{
    ShownChat shown;
    (void)Files::replace(shown.platform.folders.home + "/log.txt"_L1,
                         QByteArray("a line of the log\n").repeated(60'000));
    for (auto _ : state) {
        const TestServer server({Brain::calls("read_file", R"({"path":"log.txt"})"),
                                 Brain::calls("grep", R"({"pattern":"line","path":"."})"),
                                 Brain::calls("write_file", R"({"path":"copy.txt","content":"a line"})"),
                                 Brain::says({u"SPEAK: Done.\nCHAT:\n"_s, u"The log has many lines."_s})});
        Brain::choose(server);
        state.SetIterationTime(longestStall(shown, u"read the file log.txt and write a file copy.txt"_s));
    }
}
BENCHMARK(longestStallOfATurnWithTools)->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);

/// The same for a question about a file of 100 kB, which is read for what he wants.
static void longestStallOfAPastedFile(benchmark::State &state)
{
    ShownChat shown;
    const TestServer server({Brain::says("It imports flights.")});
    Brain::choose(server);
    const QString file =
        u"    if (flight.day < today) remind(note, timer.minutes); // \"open the page\"\n"_s.repeated(1400);
    for (auto _ : state)
        state.SetIterationTime(longestStall(shown, "What does this do?\n"_L1 + file));
}
BENCHMARK(longestStallOfAPastedFile)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

/// The same for an answer of 16 kB, its digest and the follow-ups on it. The first answer also pays for new glyphs.
static void longestStallOfALongAnswer(benchmark::State &state)
{
    ShownChat shown;
    QStringList pieces{u"SPEAK: Done.\nCHAT:\n"_s};
    for (int line = 0; line < 200; ++line)
        pieces << u"- Step %1 should **check** the `importer`, which goes by the day of departure.\n"_s.arg(line);
    const TestServer server({Brain::says(pieces)});
    Brain::choose(server);
    QList<double> stalls;
    for (auto _ : state) {
        double longest = 0;
        for (const QString &request : {u"tell me a story"_s, u"summarize this"_s, u"show full details"_s})
            longest = std::max(longest, longestStall(shown, request));
        state.SetIterationTime(stalls.emplace_back(longest));
    }
    state.counters["firstMs"] = 1000 * stalls.takeFirst();
    state.counters["worstLaterMs"] = 1000 * std::ranges::max(stalls);
}
BENCHMARK(longestStallOfALongAnswer)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

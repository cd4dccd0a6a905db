/*
 * Measures the chat feed on screen under a reply that grows piece by piece at a fixed pace, and
 * under a long reply that comes all at once. Both publish lists of messages through the app's chat
 * state and let the shown feed draw them, starting from the same short history. Each is run on
 * mixed Markdown, on a list and on table rows.
 */
#include "ShownView.h"

#include <QElapsedTimer>
#include <QTimer>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Role = OrchestratorChatMessage::Role;

namespace {

struct ShownFeed : ShownView
{
    ShownFeed()
    {
        for (int turn = 0; turn < 30; ++turn)
            app.chat()->appendOrchestratorChat(turn % 2 ? Role::User : Role::Assistant, u"An earlier line."_s);
        show("Chat/ChatTranscriptFeed.qml"_L1, {520, 360});
    }
};

const QString passage = u"## Next steps\nThe build is **green** again; see [the log](https://example.com/log) for what "
                        u"changed and why it took so long.\n\n1. Read the `diff` once more\n2. Ask for a review\n\n"
                        u"| File | Lines |\n|---|---|\n| main.cpp | 12 |\n\n"_s;
const QString finding = u"- One of many findings\n"_s;
const QString tableRow = u"| src/main.cpp | 12 lines | changed |\n"_s;

} // namespace

/// 200 pieces a second, for five seconds, after so many characters. CPU over Time is the main thread's load.
static void streamReply(benchmark::State &state, const QString &repeated)
{
    constexpr int pieces = 1000, pieceLength = 4;
    constexpr auto pause = 5ms;
    // The longest text needed is 12,000 characters plus 999 times 4. The division rounds down,
    // hence the one more: 23 characters go 695 times into 16,000, and 696 repeats give 16,008.
    const QString reply = repeated.repeated(16'000 / repeated.size() + 1);
    ShownFeed feed;
    QList<OrchestratorChatMessage> lines = feed.app.chat()->orchestratorChat();
    lines << OrchestratorChatMessage{.role = Role::Assistant, .text = reply.left(state.range(0))};
    feed.app.chat()->setIsChatBusy(true);
    feed.app.chat()->publishChat(lines);
    // Drawn before the loop, so the opening layout is not timed.
    feed.awaitFrame();

    for (auto _ : state) {
        QEventLoop loop;
        QTimer beat;
        QElapsedTimer time;
        int sent = 0;
        beat.callOnTimeout([&] {
            // Sends all pieces that are due, not one per beat, so a late main thread does not slow
            // the pace: at 23 ms, pieces 0 to 4 have gone out.
            for (; sent < pieces && sent * pause.count() <= time.elapsed(); ++sent) {
                lines.last().text = reply.left(state.range(0) + sent * pieceLength);
                feed.app.chat()->publishChat(lines);
                // The platform's clock is moved by hand, in step with the pieces.
                feed.platform.time().advance(pause);
            }
            if (sent == pieces)
                loop.quit();
        });
        time.start();
        beat.start(pause);
        loop.exec();
    }
}

static void atStartAndFarIn(benchmark::internal::Benchmark *runs)
{
    // A second iteration would begin by cutting the reply back to its first length.
    runs->Arg(0)->Arg(12'000)->Iterations(1)->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(streamReply, mixed, passage)->Apply(atStartAndFarIn);
BENCHMARK_CAPTURE(streamReply, list, finding)->Apply(atStartAndFarIn);
BENCHMARK_CAPTURE(streamReply, table, tableRow)->Apply(atStartAndFarIn);

/// Until the first frame that has it.
static void showReplyOf5000Lines(benchmark::State &state, const QString &text)
{
    ShownFeed feed;
    for (auto _ : state) {
        // Repeats are reckoned by line breaks: the passage has ten, so it comes 500 times. The new
        // list replaces the history.
        feed.app.chat()->publishChat({{.role = Role::Assistant, .text = text.repeated(5000 / text.count(u'\n'))}});
        feed.awaitFrame();
    }
}
BENCHMARK_CAPTURE(showReplyOf5000Lines, list, finding)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(showReplyOf5000Lines, table, tableRow)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(showReplyOf5000Lines, mixed, passage)->Iterations(3)->Unit(benchmark::kMillisecond);

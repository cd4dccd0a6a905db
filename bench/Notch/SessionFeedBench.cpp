/*
 * Times the session list with sixty cards in three situations: while it scrolls, after one card
 * has changed, and when it is shown again with new cards. Each benchmark builds the same view,
 * changes either its scroll position or its cards, and then waits for a complete frame. Changed
 * cards go through the sessions state, as whole lists, and not straight to the view.
 */
#include "ShownView.h"

#include <QQuickItem>
#include <benchmark/benchmark.h>

#include <ctime>

using namespace Qt::StringLiterals;

namespace {

struct SixtyCards : ShownView
{
    QList<AgentSession> cards;

    SixtyCards()
    {
        // Ages run from 0 minutes for card 0 to 59 minutes for card 59, so the list starts out
        // ordered from new to old.
        for (int number = 0; number < 60; ++number) {
            const QString answer = u"The **cookie** of basket %1 was set for another path. "_s.arg(number).repeated(4);
            cards << AgentSession{
                .id = QString::number(number),
                .source = u"claude"_s,
                .projectName = u"project %1"_s.arg(number),
                .gitBranch = u"main"_s,
                .recentMessages = {{.isUser = true, .text = u"Why does it forget its items?"_s}, {.text = answer}},
                .lastActivity = platform.clock->now().addSecs(-60 * number)};
        }
        // The cards come before the view, so that the first frame, which `show` waits for, already
        // has them.
        app.sessions()->setAgentSessions(cards);
        show("Sessions/SessionFeed.qml"_L1, {442, 540});
    }
};

// Processor time of the calling thread alone: the sleep in `awaitFrame` until the next frame
// hardly adds to it. For example, 1 s and 500,000,000 ns give 1,500 ms.
double threadMilliseconds()
{
    timespec used{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
    return double(used.tv_sec) * 1e3 + double(used.tv_nsec) / 1e6;
}

} // namespace

/// One frame of a brisk scroll, 1,800 pixels a second, down and up. At 60 frames a second it has 16.7 ms.
static void scrollSixtyCards(benchmark::State &state)
{
    SixtyCards shown;
    QQuickItem &feed = *shown.view.rootObject();
    // 30 pixels a frame at 60 frames a second make the 1,800 pixels a second.
    double step = 30;
    double longest = 0;
    for (auto _ : state) {
        const double start = threadMilliseconds();
        // Asks only about the end it is moving towards; at the other end the step would flip back
        // at once and the list would stay there.
        if (feed.property(step > 0 ? "atYEnd" : "atYBeginning").toBool())
            step = -step;
        feed.setProperty("contentY", feed.property("contentY").toDouble() + step);
        shown.awaitFrame();
        longest = std::max(longest, threadMilliseconds() - start);
    }
    // The reported time is an average over 300 frames, in which a single slow one would vanish.
    state.counters["longest_cpu_ms"] = longest;
}
BENCHMARK(scrollSixtyCards)->Iterations(300)->Unit(benchmark::kMillisecond);

/// From a scan's result to the frame that shows it.
static void changeOneOfSixtyCards(benchmark::State &state)
{
    SixtyCards shown;
    int step = 0;
    for (auto _ : state) {
        // The counter makes the text differ from the one before in each turn, so there is always a
        // change to show.
        shown.cards[1].recentMessages.last().text = u"Step %1"_s.arg(++step);
        shown.app.sessions()->setAgentSessions(shown.cards);
        shown.awaitFrame();
    }
}
BENCHMARK(changeOneOfSixtyCards)->Iterations(50)->Unit(benchmark::kMillisecond);

/// The first frame of a list whose cards in view have all changed while it was hidden.
static void showSixtyCards(benchmark::State &state)
{
    SixtyCards shown;
    for (auto _ : state) {
        state.PauseTiming();
        shown.view.rootObject()->setVisible(false);
        // Id "7" becomes "7x", then "7xx": the ids stay distinct among themselves, yet none equals
        // one from the round before.
        for (AgentSession &card : shown.cards)
            card.id += u'x';
        shown.app.sessions()->setAgentSessions(shown.cards);
        shown.awaitFrame();
        state.ResumeTiming();
        shown.view.rootObject()->setVisible(true);
        shown.awaitFrame();
    }
}
BENCHMARK(showSixtyCards)->Iterations(10)->Unit(benchmark::kMillisecond);

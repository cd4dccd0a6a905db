/*
 * Times what the program does to a terminal window: bringing it to the front and sending a long
 * text to it. Both benchmarks work with two real xterms and start only once `isReady` has seen
 * both windows and both agents listening. Each turn also checks the outcome, so that a quick
 * failure doesn't pass for a quick success.
 */
#include "Platform/Linux/SystemClock.h"
#include "Platform/Linux/Terminals/LinuxTerminals.h"
#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Linux/X11/X11Windows.h"
#include "Platform/Platform.h"

#include "Platform/TestTerminal.h"

#include <QTemporaryDir>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// Two xterms with one title, each with a stand-in for an agent.
struct Desk
{
    // Has to be called before the terminals are used, as it also sets up the platform's windows.
    // On false the state already carries the error, and the caller just returns.
    bool isReady(benchmark::State &state)
    {
        platform.windows = std::make_unique<X11Windows>(1);
        const bool isUp = holdsWithin(10s, [this] {
            return platform.windows->all().size() >= 2 && std::ranges::all_of(agents, [this](const TestXterm &agent) {
                       return terminals.listening({agent.pid()}) == Listening::Yes;
                   });
        });
        if (!isUp)
            state.SkipWithError("needs xterm on the desktop of scripts/shielded");
        return isUp;
    }

    // The order of the members matters: the xterms need the folder and `terminals` needs the
    // platform. Destruction goes the other way, so the folder outlives the xterms.
    QTemporaryDir folder;
    Platform platform{std::make_unique<SystemClock>()};
    LinuxTerminals terminals{platform};
    TestXterm agents[2] = {TestXterm(folder.filePath(u"one"_s)), TestXterm(folder.filePath(u"two"_s))};
};

} // namespace

/// Should stay under 200 ms. The processor time is the main thread's share.
static void terminalToTheFront(benchmark::State &state)
{
    Desk desk;
    if (!desk.isReady(state))
        return;
    // The turns ask for agent 1, 0, 1 and so on, so the wanted window is the one that the turn
    // before left behind the other.
    int turn = 0;
    for (auto _ : state) {
        const TerminalFront front =
            QCoro::waitFor(desk.terminals.bringToFront({desk.agents[++turn % 2].pid()}, Terminals::Reach::Anywhere));
        if (!front.isInFront || !front.isTabShown)
            state.SkipWithError("it did not come to the front");
    }
}
BENCHMARK(terminalToTheFront)->Unit(benchmark::kMillisecond)->Iterations(20);

/// Should stay under 500 ms, of which 150 are a wait for safety.
static void lineSentToATerminal(benchmark::State &state)
{
    Desk desk;
    if (!desk.isReady(state))
        return;
    // 45 characters, line break included, times 40 make an order of 1,800 characters in forty
    // lines.
    const QString order = u"Fix the failing test and say what was wrong.\n"_s.repeated(40);
    for (auto _ : state) {
        if (QCoro::waitFor(desk.terminals.sendLine({desk.agents[0].pid()}, order)).outcome != TerminalDelivery::Sent)
            state.SkipWithError("it was not sent");
    }
}
BENCHMARK(lineSentToATerminal)->Unit(benchmark::kMillisecond)->Iterations(10);

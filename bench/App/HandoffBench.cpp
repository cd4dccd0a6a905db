/*
 * Times two ways from the app to a terminal: a click on a card that brings its window to the
 * front, and an order that is typed into a running agent. Workbench sets the scene for both with
 * real xterms, a generated home of sessions, and a made-up process table that ties each xterm's
 * pid to a session. The benchmarks may touch `app` only after isReady has returned true, as it is
 * empty until then. Both switch between the two agents from round to round, so that no round aims
 * at the window of the one before.
 */
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Linux/Terminals/LinuxTerminals.h"
#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Linux/X11/X11Windows.h"
#include "Platform/Platform.h"

#include "BackgroundWork.h"
#include "FakeProcesses.h"
#include "Home/GeneratedHome.h"
#include "Platform/TestTerminal.h"
#include "TestAgents.h"

#include <QTemporaryDir>
#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// Thirty sessions. Two of them run, in xterms, and are taken for Claude Code.
struct Workbench
{
    bool isReady(benchmark::State &state)
    {
        platform.folders = {.home = place.path(), .data = place.path(), .temporary = place.path()};
        platform.windows = std::make_unique<X11Windows>(1);
        platform.terminals = std::make_unique<LinuxTerminals>(platform);
        const auto listens = [this](const TestXterm &agent) {
            return platform.terminals->listening({agent.pid()}) == Listening::Yes;
        };
        // The xterms need a moment to open their windows and to listen. Without this wait the
        // first round would also time their start.
        if (!holdsWithin(10s,
                         [&] { return platform.windows->all().size() >= 2 && std::ranges::all_of(agents, listens); })) {
            state.SkipWithError("needs xterm on the desktop of scripts/shielded");
            return false;
        }

        // 28 sessions at rest, and the two added below make thirty.
        home.fill({.sessions = 28});
        auto processes = std::make_unique<FakeProcesses>();
        for (const TestXterm &agent : agents) {
            const MadeUpSession session{.id = u"session-%1"_s.arg(agent.pid()),
                                        .folder = home.addProject(u"project-%1"_s.arg(agent.pid())),
                                        .lastActive = platform.clock->now()};
            home.add(session);
            running[agent.pid()] = session;
            home.listAsLive(session, agent.pid(), 0, session.lastActive);
            // The pid is the xterm's real one, but the executable is that of the session's tool,
            // which is how a plain terminal comes to stand for an agent.
            processes->running[agent.pid()] = {.executable = home.executable(session.tool), .folder = session.folder};
        }
        // Goes in before the app is made, so that its first refresh already finds both agents
        // running.
        platform.processes = std::move(processes);
        app.emplace();
        QCoro::waitFor(app->sessions()->refreshSessionsAndWait(Force::Yes));
        return true;
    }

    /// What it was given becomes its newest prompt.
    void letTakeUp(const TestXterm &agent)
    {
        // Id and folder stay as they were, so this renews the known session and does not add
        // another.
        MadeUpSession &session = running[agent.pid()];
        session.prompt = QString::fromUtf8(agent.got());
        session.lastActive = platform.clock->now();
        home.add(session);
    }

    ~Workbench()
    {
        // `app` is still empty if isReady gave up early.
        if (app)
            finishBackgroundWork(*app->sessions());
    }

    // The order matters: the folder is made first and removed last, and the app, declared last,
    // goes while the platform it uses still stands.
    QTemporaryDir place;
    GeneratedHome home{place.path()};
    QMap<int, MadeUpSession> running;
    Platform platform{std::make_unique<SystemClock>()};
    TestXterm agents[2] = {TestXterm(place.filePath(u"one"_s)), TestXterm(place.filePath(u"two"_s))};
    std::optional<AppState> app;
};

} // namespace

/// Should stay under 200 ms. The processor time is the main thread's share.
static void clickToTheWindowInFront(benchmark::State &state)
{
    Workbench bench;
    if (!bench.isReady(state))
        return;
    QList<AgentSession> cards = bench.app->sessions()->agentSessions();
    // Only sessions with a running process have a pid, which leaves the cards of the two xterms.
    cards.removeIf([](const AgentSession &card) { return !card.cliPid; });
    ActivityState &activity = *bench.app->activity();
    int turn = 0;
    for (auto _ : state) {
        // Set by hand, so that the "Focused" left by the round before can't end the wait below at
        // once.
        activity.setStatusMessage(u"Focusing"_s);
        bench.app->sessions()->activateSessionCard(cards.value(++turn % 2));
        while (activity.statusMessage().startsWith("Focusing"_L1))
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        if (!activity.statusMessage().startsWith("Focused"_L1))
            state.SkipWithError("it did not come to the front");
    }
}
BENCHMARK(clickToTheWindowInFront)->Unit(benchmark::kMillisecond)->Iterations(20);

/// From the tool call to the Return: should stay under 500 ms. The answer waits until the agent has taken up the order.
static void orderHandedToAnAgent(benchmark::State &state)
{
    Workbench bench;
    if (!bench.isReady(state))
        return;
    int turn = 0;
    for (auto _ : state) {
        const TestXterm &agent = bench.agents[++turn % 2];
        // One more carriage return than this means that the order has been typed and sent off.
        const qsizetype before = agent.got().count('\r');
        const QString query = u"the Claude in project-%1"_s.arg(agent.pid());
        std::optional<OrderResult> answer;
        give(bench.app->delegation(), query, u"fix test %1"_s.arg(turn)).then([&answer](const OrderResult &result) {
            answer = result;
        });
        // An answer ends the wait too, as a failed order may never bring a Return. What the xterm
        // receives is no event of this loop, so the loop keeps looking and must not sleep until
        // the next event.
        while (!answer && agent.got().count('\r') == before)
            QCoreApplication::processEvents(QEventLoop::AllEvents, 2);
        state.PauseTiming();
        bench.letTakeUp(agent);
        // The callback writes to `answer` by reference, so the round must not end before it has
        // run.
        while (!answer)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        if (answer->action.status != MacActionResult::Status::Ok)
            state.SkipWithError("it was not sent");
        state.ResumeTiming();
    }
}
BENCHMARK(orderHandedToAnAgent)->Unit(benchmark::kMillisecond)->Iterations(10);

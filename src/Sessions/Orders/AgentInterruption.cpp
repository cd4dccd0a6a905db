/*
 * Presses Escape in an agent's terminal and then watches the agent's discovered sessions to learn
 * whether it came to rest. stop() first makes sure that the process still runs and that the agent
 * isn't at rest already, then presses and looks again, for at most two rounds. The looks run in
 * the background. The stop token goes into the pauses and key presses and keeps a new round from
 * starting.
 */
#include "Sessions/Orders/AgentInterruption.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Discovery/CLI/CLIAgentSessions.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum AgentInterruption::Outcome;

constexpr auto pauseBetweenKeys = 250ms; // two quick presses of Escape would be another key
constexpr auto pauseBetweenLooks = 150ms;
constexpr auto stoppingTime = 4s;
constexpr int mostTries = 2; // the first may only have closed a menu

enum class Doing { Unknown, Resting, Working };

/// An agent at a dialog counts as working: the key that stops it declines.
static Doing doingOf(const AgentSession &agent)
{
    const QList<AgentSession> running = SessionDiscovery::shared().runningNow(LiveAgentKinds::fromSource(agent.source));
    Doing doing = Doing::Unknown;
    for (const AgentSession &card : running) {
        if (card.cliPid != agent.cliPid)
            continue;
        // One working card of this process settles the matter at once, while a resting one is only
        // noted, as a later card may still show work.
        if (card.isBusy() || AgentReadinessPolicy::showsDialog(card))
            return Doing::Working;
        // A card without a transcript whose id ends in the process key gives no ground to call the
        // agent resting, so the answer stays Unknown.
        if (card.transcriptPath || !card.id.endsWith(CLIAgentSessions::processKey(*card.cliPid)))
            doing = Doing::Resting;
    }
    return doing;
}

static QCoro::Task<bool> comesToRest(AgentSession agent, std::stop_token stop)
{
    Clock &clock = *Platform::current().clock;
    for (const auto end = clock.elapsed() + stoppingTime; !stop.stop_requested();) {
        // Unknown ends the wait too: only a card that shows work keeps it going.
        if (co_await Background::ResultOf([=] { return doingOf(agent); }) != Doing::Working)
            co_return true;
        // The time is checked after the look, so the state is read once more after the last pause
        // before the wait is given up.
        if (clock.elapsed() >= end)
            break;
        co_await clock.sleep(pauseBetweenLooks, stop);
    }
    co_return false;
}

QCoro::Task<AgentInterruption::Result> AgentInterruption::stop(AgentSession agent, std::stop_token stop)
{
    const Platform &platform = Platform::current();
    const auto status = agent.cliPid ? platform.processes->status(*agent.cliPid) : std::nullopt;
    if (!status)
        co_return Result{NoKey, Cases::label(agent.cliPid ? Listening::Ended : Listening::NoTerminal)};
    const Doing doing = co_await Background::ResultOf([=] { return doingOf(agent); });
    if (doing == Doing::Resting)
        co_return Result{AtRest};
    const int keys = AgentDriver::of(agent).keysToStop;
    // The start time goes along with the pid, since the system may give the pid of an ended
    // process to a new one.
    const TerminalProcess process{*agent.cliPid, status->startTicks};
    for (int attempt = 0; attempt < mostTries && !stop.stop_requested(); ++attempt) {
        for (int key = 0; key < keys; ++key) {
            if (key > 0)
                co_await platform.clock->sleep(pauseBetweenKeys, stop);
            const TerminalDelivery pressed = co_await platform.terminals->press(process, TerminalKey::Escape, stop);
            if (pressed.outcome == TerminalDelivery::NotSent)
                co_return Result{NoKey, pressed.reason};
        }
        // With nothing to watch, a second round could not be judged, so the keys of one round are
        // all that is sent.
        if (doing == Doing::Unknown)
            co_return Result{Unseen};
        if (co_await comesToRest(agent, stop))
            co_return Result{Stopped};
    }
    co_return Result{StillAtWork};
}

/*
 * Brings the terminal pane of a Herdr agent to the front and reports the outcome as a
 * MacActionResult. A card's id yields the pane's name. The command-line tool then switches to that
 * pane, and the terminals that draw Herdr are raised before and after. A request for the host as a
 * whole is first narrowed to one pane, from the given children or else from a fresh scan. Process
 * walks, tool runs and scans go through Background::ResultOf, so the calling coroutine waits for
 * them without blocking its thread.
 */
#include "Sessions/Hosts/HerdrHost.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Hosts/HerdrTool.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using SessionHostAppPolicy::isHerdrSurface;
using Status = MacActionResult::Status;

namespace {

// Limits one run of the tool. A run that exceeds it gives no output, which runFocus treats like
// any other failed focus.
constexpr auto focusTimeout = 1600ms;
const QString action = u"herdr_focus"_s;
const QString focusCommand = u"herdr agent focus"_s;

MacActionResult failure(const QString &detail, const QString &recovery, const MacActionResult::Evidence &evidence = {})
{
    return MacActionResult::failed(action, detail, recovery, evidence);
}

/// Herdr has no window of its own: these processes draw it into a terminal. Its server and its short commands don't.
QList<int> clientsOfHerdr(const Platform &platform)
{
    QList<int> clients;
    for (const int pid : platform.processes->all()) {
        // "herdr (deleted)" if it was updated meanwhile.
        if (!Paths::lastComponent(platform.processes->executable(pid)).startsWith("herdr"_L1))
            continue;
        // The first word after the program's name: "server" for "herdr server", empty for a bare
        // "herdr", which therefore passes as a client.
        const QString command = platform.processes->arguments(pid).value_or(QStringList()).value(1);
        const Listening state = platform.terminals->listening({pid});
        if (!Text::isAmong(command, {u"server", u"agent", u"pane"}) && state != Listening::Ended
            && state != Listening::NoTerminal)
            clients << pid;
    }
    return clients;
}

// Takes the list by value because a coroutine may outlive its caller's arguments. The terminals
// are raised one after another, in the order of the list.
QCoro::Task<> raiseTerminals(QList<int> clients)
{
    for (const int pid : std::as_const(clients))
        co_await Platform::current().terminals->bringToFront({pid}, Terminals::Reach::Anywhere);
}

// Looks for the tool before it touches any window, so a missing installation leaves the screen as
// it was. If no client is found, the pane is still switched, but no terminal comes forward.
QCoro::Task<MacActionResult> runFocus(QString target)
{
    // The home folder is copied into the closure here, before the work moves to the background.
    const auto binary = co_await Background::ResultOf([home = Platform::current().folders.home] {
        return HerdrTool::binaryPath(QProcessEnvironment::systemEnvironment(), home);
    });
    if (!binary) {
        co_return failure(u"herdr is not installed"_s,
                          u"Install Herdr (https://herdr.dev) so Brillhaven can focus the pane"_s);
    }

    const QList<int> clients = co_await Background::ResultOf([] { return clientsOfHerdr(Platform::current()); });
    co_await raiseTerminals(clients);
    // No answer and an empty answer become the same empty bytes, and cliSucceeded rejects those.
    const QByteArray output = co_await Background::ResultOf([binary, target] {
        return HerdrTool::runCLI(*binary, {u"agent"_s, u"focus"_s, target}, focusTimeout).value_or(QByteArray());
    });
    if (!HerdrTool::cliSucceeded(output)) {
        // Only the first 180 characters go into the evidence, and output that can't be decoded as
        // UTF-8 leaves that text blank.
        const QString text = Text::first(Text::fromUtf8(output).value_or(QString()), 180);
        co_return failure(u"%1 %2 failed"_s.arg(focusCommand, target), u"Make sure the Herdr server is running"_s,
                          {{u"target"_s, target}, {u"output"_s, text}});
    }
    // Uses the list gathered before the command, so the processes aren't walked a second time.
    co_await raiseTerminals(clients);
    co_return MacActionResult{
        Status::Ok, action, "Focused Herdr "_L1 + target, {{u"target"_s, target}, {u"via"_s, focusCommand}}};
}

/// A pane that waits for the user comes before one that works.
std::pair<int, QDateTime> urgency(const AgentSession &card)
{
    // Pairs compare by rank first and by time only within a rank: a dialog from an hour ago (3)
    // beats a pane that is working now (2), which beats an idle one (1).
    const int rank = AgentReadinessPolicy::showsDialog(card) ? 3 : card.isBusy() ? 2 : 1;
    return {rank, card.lastActivity};
}

} // namespace

// "herdr:p7" gives "p7". The bare prefix names no pane and gives none, as does the host's card
// "app:herdr".
std::optional<QString> HerdrHost::focusTarget(const AgentSession &card)
{
    constexpr auto prefix = "herdr:"_L1;
    if (!card.id.startsWith(prefix) || card.id == prefix)
        return std::nullopt;
    return card.id.sliced(prefix.size());
}

QList<AgentSession> HerdrHost::childrenOfHost(QList<AgentSession> cards)
{
    // Works on the function's own copy. A card without a parent differs from the host's id too, so
    // it is dropped.
    cards.removeIf([](const AgentSession &card) { return card.parentSessionId != hostCardId; });
    return cards;
}

QCoro::Task<MacActionResult> HerdrHost::focus(AgentSession card)
{
    if (const auto target = focusTarget(card))
        co_return co_await runFocus(*target);
    co_return failure(u"No Herdr pane id on this card"_s, u"Refresh sessions after Herdr is running"_s);
}

QCoro::Task<MacActionResult> HerdrHost::focusHost(QList<AgentSession> children)
{
    children.removeIf([](const AgentSession &card) { return !isHerdrSurface(card); });
    // The maximum is the most urgent card, and of equal ones the first in the list.
    if (!children.isEmpty())
        co_return co_await focus(*std::ranges::max_element(children, {}, urgency));

    // With no usable child at hand, the panes are read afresh. This choice goes by the order of
    // the scan, not by urgency.
    const Platform &platform = Platform::current();
    const QList<AgentSession> panes =
        co_await Background::ResultOf([home = platform.folders.home, now = platform.clock->now()] {
            return scan(QProcessEnvironment::systemEnvironment(), home, now);
        });
    if (!panes.isEmpty())
        co_return co_await focus(panes.constFirst());
    co_return failure(u"Herdr has no agent panes to focus"_s,
                      u"Open Herdr and start an agent, then click the card again"_s);
}

QCoro::Task<MacActionResult> HerdrHost::continueFocus(AgentSession card, QList<AgentSession> siblings)
{
    // The host's own card has no pane id, so it has to go through its children. Calling focus with
    // it would only give a failure.
    auto focusing = card.id.startsWith("app:"_L1) ? focusHost(childrenOfHost(siblings)) : focus(card);
    const MacActionResult focused = co_await focusing;
    // Keeps the status but reports under the name of the continue order, with the focus result's
    // line as its text. After a failure this recovery advice replaces the more specific one from
    // focus.
    MacActionResult result{
        focused.status, u"continue_session"_s, focused.toolLine(), {{u"via"_s, focusCommand}, {u"id"_s, card.id}}};
    if (focused.status != Status::Ok)
        result.recovery = u"Install Herdr or start the Herdr server, then try again"_s;
    co_return result;
}

std::optional<AgentSession> HerdrHost::resolvedContinueTarget(const std::optional<AgentSession> &current,
                                                              const QList<AgentSession> &sessions,
                                                              const QString &haystack)
{
    // A current card settles the matter: if it isn't Herdr's, the answer is none, even when the
    // text mentions Herdr.
    if (current)
        return isHerdrSurface(*current) ? current : std::nullopt;
    if (!haystack.contains("herdr"_L1, Qt::CaseInsensitive))
        return std::nullopt;
    // A pane is preferred to the host's card, since it names its target directly. The host's card
    // is the fallback when the list has no pane.
    auto found = std::ranges::find_if(
        sessions, [](const AgentSession &card) { return isHerdrSurface(card) && !card.id.startsWith("app:"_L1); });
    if (found == sessions.end())
        found = std::ranges::find(sessions, QString(hostCardId), &AgentSession::id);
    return found == sessions.end() ? std::nullopt : std::optional(*found);
}

#include "Sessions/Orders/SessionContinuation.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Focus/SessionFocus.h"
#include "Sessions/Hosts/T3CodeDiscovery.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Orders/AgentPromptComposer.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"
#include "Sessions/Orders/EditorChat.h"
#include "Sessions/Orders/OpeningDialogs.h"
#include "Sessions/Questions/SessionVoiceControlMatching.h"

#include <ranges>

using namespace Qt::StringLiterals;

namespace {

constexpr QLatin1StringView typed("Typed into live ");
constexpr QLatin1StringView unsent("Nothing was sent.");
constexpr QLatin1StringView unconfirmed("It may have arrived: look before sending it again.");

struct Look
{
    TerminalProcess process;
    std::optional<QString> obstacle;
    bool isInEditor = false;
};

/// Reading an editor's files does not tell which of a project's chats it shows; the newest is the likeliest.
std::optional<QString> obstacleInEditor(const AgentSession &target)
{
    const QList<AgentSession> cards = SessionDiscovery::shared().scan(ScanScope::Live);
    const auto card = std::ranges::find(cards, target.id, &AgentSession::id);
    if (card == cards.end())
        return u"its process no longer has that session"_s;
    if (card->subtitleText() == T3CodeDiscovery::waitingSubtitle || AgentReadinessPolicy::showsDialog(*card))
        return AgentReadinessPolicy::atDialog;
    const auto isNewerNeighbour = [&](const AgentSession &other) {
        return other.source == card->source && other.cwd == card->cwd && other.lastActivity > card->lastActivity;
    };
    if (card->source != "t3"_L1 && (card->isSubagent() || std::ranges::any_of(cards, isNewerNeighbour)))
        return u"its editor may show another chat of that project"_s;
    return std::nullopt;
}

/// Which Codex of a folder writes which session is a guess, and not every terminal shows the title that tells.
bool codexAsksIn(const QString &folder, const QList<AgentSession> &running)
{
    return std::ranges::any_of(running, [&](const AgentSession &card) {
        return card.source == "codex"_L1 && card.cwd == folder && AgentReadinessPolicy::showsDialog(card);
    });
}

/// Reads processes and the agent's files anew: the list may be seconds old.
Look lookAt(const AgentSession &target, const QString &tabTitle)
{
    const Platform &platform = Platform::current();
    const auto status = target.cliPid ? platform.processes->status(*target.cliPid) : std::nullopt;
    if (!status)
        return {.obstacle = u"it is not running; a click on its card opens it again"_s};
    const TerminalProcess process{*target.cliPid, status->startTicks};
    const LiveAgentKind kind = LiveAgentKinds::fromSource(target.source);
    const Listening state = platform.terminals->listening(process);
    if (target.source == "t3"_L1 || (kind == LiveAgentKind::Cursor && state == Listening::NoTerminal))
        return {process, obstacleInEditor(target), true};
    if (state != Listening::Yes)
        return {process, Cases::label(state)};

    const QList<AgentSession> running = SessionDiscovery::shared().runningNow(kind);
    std::optional<Look> look;
    for (const AgentSession &card : running) {
        if (card.cliPid != target.cliPid || LiveAgentKinds::fromSource(card.source) != kind || card.cwd != target.cwd)
            continue;
        const AgentReadinessPolicy::Sighting sighting{card, status->startedAt,
                                                      OpeningDialogs::mayShow(card, running, platform), tabTitle};
        look = {process, AgentReadinessPolicy::obstacle(sighting, platform.clock->now())};
        if (look->obstacle)
            break;
    }
    if (look && !look->obstacle && kind == LiveAgentKind::Codex && codexAsksIn(target.cwd, running))
        look->obstacle = u"a Codex of that folder is waiting for an approval or an answer, and it may be this one"_s;
    return look.value_or(Look{process, u"its process no longer has that session"_s});
}

QCoro::Task<Look> lookAfresh(AgentSession target, QString tabTitle)
{
    co_return co_await Background::ResultOf([=] { return lookAt(target, tabTitle); });
}

/// An agent at work may have opened a dialog while the text was on its way.
QCoro::Task<bool> mayPressReturn(AgentSession target, QString tabTitle)
{
    const Look look = co_await lookAfresh(target, tabTitle);
    co_return !look.obstacle;
}

QString nameOf(const AgentSession &card)
{
    return u"%1 · %2 (%3)"_s.arg(card.sourceLabel(), card.projectName, card.shortId());
}

QString failure(const AgentSession &card, const QString &reason, const QString &consequence)
{
    return u"PASTE_FAILED into %1: %2. %3"_s.arg(nameOf(card), reason, consequence);
}

QString resultLine(const AgentSession &card, const TerminalDelivery &delivery)
{
    switch (delivery.outcome) {
    case TerminalDelivery::Sent: return typed + nameOf(card) + " inject="_L1 + Cases::rawValue(delivery.road);
    case TerminalDelivery::NotSent: return failure(card, delivery.reason, unsent);
    case TerminalDelivery::NotSubmitted:
        return failure(card, delivery.reason, u"The order was not submitted; its text may stand at the prompt."_s);
    case TerminalDelivery::Unconfirmed: return failure(card, delivery.reason, unconfirmed);
    }
    Q_UNREACHABLE();
}

} // namespace

bool SessionVoiceControl::hasEnded(const AgentSession &card)
{
    const LiveAgentKind kind = LiveAgentKinds::fromSource(card.source);
    return !card.cliPid && kind != LiveAgentKind::Cursor && kind != LiveAgentKind::Other;
}

QList<AgentSession> SessionVoiceControl::addressees(const QString &query, const QList<AgentSession> &sessions)
{
    QList<AgentSession> cards = rankMatches(match(query, sessions), query);
    cards.removeIf(std::mem_fn(&AgentSession::isPersonaCard));
    if (!std::ranges::all_of(cards, hasEnded))
        cards.removeIf(hasEnded);
    else if (cards.size() > 1)
        cards.resize(1);
    return cards;
}

QCoro::Task<QString> SessionVoiceControl::continueInPlace(QString query, QString message, QList<AgentSession> sessions,
                                                          std::stop_token stop, std::function<void()> onFront)
{
    const QString line = AgentReadinessPolicy::asPlainRequest(message);
    const QList<AgentSession> cards = addressees(query, sessions);
    if (line.isEmpty() || cards.size() != 1)
        co_return continuationMatchError(query, line, sessions);

    const AgentSession &target = cards.constFirst();
    Focused focused;
    if (!hasEnded(target))
        focused = co_await focus(target);
    if (onFront && !stop.stop_requested())
        onFront();
    const bool isThread = target.source == "t3"_L1;
    if (isThread && !focused.line.startsWith("OK:"_L1))
        co_return failure(target, u"its conversation could not be selected"_s, unsent);
    if (stop.stop_requested())
        co_return failure(target, u"the hand-off was stopped"_s, unsent);
    const Look look = co_await lookAfresh(target, focused.tabTitle);
    if (look.obstacle || stop.stop_requested())
        co_return failure(target, look.obstacle.value_or(u"the hand-off was stopped"_s), unsent);
    const auto isStillReady = [target, title = focused.tabTitle] { return mayPressReturn(target, title); };
    if (look.isInEditor) {
        const EditorChat::Address address{look.process.pid, isThread ? QString() : Paths::lastComponent(target.cwd)};
        co_return resultLine(target,
                             co_await EditorChat::sendLine(address, Terminals::oneLine(line), isStillReady, stop));
    }
    const TerminalDelivery delivery =
        co_await Platform::current().terminals->sendLine(look.process, line, isStillReady, stop);
    co_return resultLine(target, delivery);
}

bool SessionVoiceControl::wasTyped(const QString &pasteResult)
{
    return pasteResult.startsWith(typed);
}

bool SessionVoiceControl::gotNothing(const QString &pasteResult)
{
    return pasteResult.endsWith(unsent);
}

bool SessionVoiceControl::mayHaveArrived(const QString &pasteResult)
{
    return wasTyped(pasteResult) || pasteResult.endsWith(unconfirmed);
}

std::optional<SessionVoiceControl::SidecarContinuation> SessionVoiceControl::sidecarContinuationTask(
    const QString &query, const QString &message, const QList<AgentSession> &sessions)
{
    const QList<AgentSession> cards = addressees(query, sessions);
    if (message.trimmed().isEmpty() || cards.isEmpty())
        return std::nullopt;
    const AgentSession &card = cards.constFirst();
    if (std::ranges::count(cards, card.cwd, &AgentSession::cwd) != cards.size())
        return std::nullopt;
    return SidecarContinuation{
        AgentPromptComposer::forSidecarAgent(message, card, AgentPromptComposer::Context::current({})), nameOf(card),
        card.cwd};
}

QString SessionVoiceControl::continuationMatchError(const QString &query, const QString &message,
                                                    const QList<AgentSession> &sessions)
{
    if (message.trimmed().isEmpty())
        return u"Message was empty — nothing sent."_s;
    QStringList candidates;
    // Two agents may work in one project: then the user knows them by their talk, and the brain by id.
    for (const AgentSession &card : addressees(query, sessions)) {
        const auto newestFirst = card.recentMessages | std::views::reverse;
        const auto asked = std::ranges::find(newestFirst, true, &SessionChatMessage::isUser);
        const QString talk =
            asked == newestFirst.end() ? QString() : u", last asked \"%1\""_s.arg(Text::clippedLine(asked->text, 60));
        candidates << u"%1 (%2%3, session id %4)"_s.arg(card.projectName, card.sourceLabel(), talk, card.id);
    }
    if (candidates.isEmpty())
        return u"No session matched \"%1\". Nothing was sent."_s.arg(query.simplified());
    return u"MULTI_MATCH for \"%1\". Candidates: %2. Ask the user which project, then call continue_session again with "
           "that project name."_s.arg(query.simplified(), candidates.join(", "_L1));
}

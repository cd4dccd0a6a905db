#include "Sessions/Orders/OrderReceipt.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Orders/AgentPrompt.h"
#include "Sessions/Orders/CodexQueue.h"

#include <QRandomGenerator>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto patience = 6s;
constexpr auto pauseBetweenLooks = 100ms;
constexpr auto answeringTime = 400ms;
constexpr qint64 endOfFile = 512 << 10;

/// Claude Code lists what it gets while it works, before it becomes a message.
static bool isQueuedIn(const QString &transcript, const QString &mark)
{
    const QString end = Files::tail(transcript, endOfFile).value_or(QString());
    const qsizetype at = end.lastIndexOf(mark);
    if (at < 0)
        return false;
    const QString beginning = end.first(at).section(u'\n', -1);
    return Text::containsAny(beginning, {u"\"queue-operation\"", u"\"queued_command\""});
}

QString OrderReceipt::newMark()
{
    return QString::asprintf("#%06x", QRandomGenerator::global()->bounded(1 << 24));
}

bool OrderReceipt::isInFilesOf(const AgentSession &agent, const QString &mark)
{
    const auto isPrompt = [&](const SessionChatMessage &message) {
        return message.isUser && message.text.contains(mark) && !message.text.startsWith("<bash-"_L1);
    };
    const LiveAgentKind kind = LiveAgentKinds::fromSource(agent.source);
    SessionDiscovery &discovery = SessionDiscovery::shared();
    const bool isClosed = agent.cliPid && !Platform::current().processes->status(*agent.cliPid);
    const QList<AgentSession> cards = isClosed ? discovery.scan(ScanScope::Live) : discovery.runningNow(kind);
    return std::ranges::any_of(cards, [&](const AgentSession &card) {
        // What waits in the queue of a Codex at work is its next turn.
        return card.source == agent.source && (card.cwd == agent.cwd || card.cliPid == agent.cliPid)
            && (std::ranges::any_of(card.recentMessages, isPrompt) || isQueuedIn(card.transcriptPathText(), mark)
                || (kind == LiveAgentKind::Codex && card.isBusy() && CodexQueue::holds(card, mark)));
    });
}

/// Pi keeps what it gets while it works in mind alone, and shows it above its prompt.
static bool isShownAbovePrompt(const AgentSession &agent, const QString &mark)
{
    const auto screen = Platform::current().terminals->screen({agent.cliPidOrZero()});
    const auto prompt = screen ? AgentPrompt::on(*screen, LiveAgentKinds::fromSource(agent.source)) : std::nullopt;
    return prompt && prompt->isEmpty() && screen->rows.join(u'\n').contains(mark);
}

QCoro::Task<bool> OrderReceipt::comesTo(AgentSession agent, QString mark, std::stop_token stop)
{
    Clock &clock = *Platform::current().clock;
    for (const auto end = clock.elapsed() + patience; !stop.stop_requested();) {
        if (co_await Background::ResultOf([=] { return isInFilesOf(agent, mark) || isShownAbovePrompt(agent, mark); }))
            co_return true;
        if (clock.elapsed() >= end)
            break;
        co_await clock.sleep(pauseBetweenLooks, stop);
    }
    co_return false;
}

namespace {

struct Answer
{
    bool isGiven = false;
    QString refusal;
};

/// Only Claude Code takes an order without a sign-in, and answers it by itself.
Answer answerTo(const AgentSession &agent, const QString &mark)
{
    const auto isOrder = [&](const SessionChatMessage &message) { return message.text.contains(mark); };
    for (const AgentSession &card : SessionDiscovery::shared().runningNow(LiveAgentKind::Claude)) {
        const QList<SessionChatMessage> &talk = card.recentMessages;
        if (card.cwd != agent.cwd || std::ranges::none_of(talk, isOrder) || isOrder(talk.constLast()))
            continue;
        const QString &answer = talk.constLast().text;
        return {true, answer.endsWith("Please run /login"_L1) ? Text::clippedLine(answer, 100) : QString()};
    }
    return {};
}

} // namespace

QCoro::Task<QString> OrderReceipt::refusal(AgentSession agent, QString mark, std::stop_token stop)
{
    if (LiveAgentKinds::fromSource(agent.source) != LiveAgentKind::Claude)
        co_return QString();
    Clock &clock = *Platform::current().clock;
    for (const auto end = clock.elapsed() + answeringTime;;) {
        const Answer answer = co_await Background::ResultOf([=] { return answerTo(agent, mark); });
        if (answer.isGiven || stop.stop_requested() || clock.elapsed() >= end)
            co_return answer.refusal;
        co_await clock.sleep(pauseBetweenLooks, stop);
    }
}

QCoro::Task<bool> OrderReceipt::hasCome(AgentSession agent, QString mark)
{
    co_return co_await Background::ResultOf(
        [=] { return isInFilesOf(agent, mark) && answerTo(agent, mark).refusal.isEmpty(); });
}

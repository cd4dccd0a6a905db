#include "Sessions/Orders/OrderReceipt.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Orders/AgentPrompt.h"

#include <QRandomGenerator>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto patience = 6s;
constexpr auto pauseBetweenLooks = 100ms;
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
    const QList<AgentSession> running = SessionDiscovery::shared().runningNow(LiveAgentKinds::fromSource(agent.source));
    return std::ranges::any_of(running, [&](const AgentSession &card) {
        return card.source == agent.source && (card.cwd == agent.cwd || card.cliPid == agent.cliPid)
            && (std::ranges::any_of(card.recentMessages, isPrompt) || isQueuedIn(card.transcriptPathText(), mark));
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

#include "Sessions/Orders/OrderReceipt.h"

#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Database.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Sessions/AgentPlaces.h"
#include "Sessions/Discovery/Opencode/OpencodeScanner.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Orders/AgentPrompt.h"
#include "Sessions/Orders/CodexQueue.h"

#include <QDirIterator>
#include <QRandomGenerator>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto pauseBetweenLooks = 200ms;
constexpr auto answeringTime = 400ms;
constexpr auto longestAgo = 10min;
constexpr qint64 endOfFile = 512 << 10;

QString OrderReceipt::newMark()
{
    return QString::asprintf("(Brillhaven #%06x)", QRandomGenerator::global()->bounded(1 << 24));
}

/// What follows the mark in the conversation that has it; none if no conversation does.
static std::optional<QString> writtenSince(const AgentSession &agent, const QString &mark)
{
    const Platform &platform = Platform::current();
    const LiveAgentKind kind = LiveAgentKinds::fromSource(agent.source);
    const auto environment = AgentPlaces::environmentOf(agent.cliPidOrZero(), *platform.processes)
                                 .value_or(QProcessEnvironment::systemEnvironment());
    if (kind == LiveAgentKind::OpenCode) {
        const auto database = Database::open(OpencodeScanner::databasePath(platform.folders.home, environment));
        const QString latest =
            u"SELECT 1 FROM (SELECT data FROM part ORDER BY id DESC LIMIT 500) WHERE instr(data, ?)"_s;
        const auto query = database ? database->prepare(latest) : database.error();
        const auto found = query ? query->rows({mark}, [](const Database::Row &) { return true; }) : query.error();
        return found && !found->isEmpty() ? std::optional(QString()) : std::nullopt;
    }
    const QString home = AgentPlaces::folderOf(kind, agent.cliPidOrZero(), platform);
    const QDateTime since = platform.clock->now().addSecs(-std::chrono::seconds(longestAgo).count());
    for (const QString &folder :
         {home + u'/' + CodingAgents::of(kind).conversations, environment.value(u"PI_CODING_AGENT_SESSION_DIR"_s)}) {
        if (folder.isEmpty())
            continue;
        for (QDirIterator files(folder, {u"*.jsonl"_s}, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
            files.next();
            if (files.fileInfo().lastModified() < since)
                continue;
            const QString end = Files::tail(files.filePath(), endOfFile).value_or(QString());
            if (const qsizetype at = end.lastIndexOf(mark); at >= 0) {
                SessionDiscovery::shared().caches().orderedAgents.store(files.filePath(), agent.cliPidOrZero());
                return end.sliced(at + mark.size());
            }
        }
    }
    return std::nullopt;
}

bool OrderReceipt::isInFilesOf(const AgentSession &agent, const QString &mark)
{
    return writtenSince(agent, mark)
        || (LiveAgentKinds::fromSource(agent.source) == LiveAgentKind::Codex && CodexQueue::holds(agent, mark));
}

/// What Pi gets while it works stands in no file yet, but its beginning is shown above the prompt.
static bool isShownAbovePrompt(const AgentSession &agent, const QString &order)
{
    constexpr qsizetype tellingLength = 30;
    const auto screen = Platform::current().terminals->screen({agent.cliPidOrZero()});
    const auto prompt = screen ? AgentPrompt::on(*screen, LiveAgentKinds::fromSource(agent.source)) : std::nullopt;
    return prompt && prompt->isEmpty()
        && screen->rows.join(u'\n').contains(order.section(u'\n', 0, 0).left(tellingLength));
}

QCoro::Task<bool> OrderReceipt::comesTo(AgentSession agent, QString order, QString mark,
                                        std::chrono::milliseconds patience, std::stop_token stop)
{
    Clock &clock = *Platform::current().clock;
    for (const auto end = clock.elapsed() + patience; !stop.stop_requested();) {
        if (co_await Background::ResultOf([=] { return isInFilesOf(agent, mark) || isShownAbovePrompt(agent, order); }))
            co_return true;
        if (clock.elapsed() >= end)
            break;
        co_await clock.sleep(pauseBetweenLooks, stop);
    }
    co_return false;
}

/// What Claude Code answers by itself if nobody is signed in: "Not logged in · Please run /login". Empty if it works
/// on the order; none as long as it has not answered. Other agents take no order without a sign-in.
static std::optional<QString> refusalOf(const AgentSession &agent, const QString &mark)
{
    static const Expression refusal(uR"-("text":"([^"]*Please run /login))-");
    const QString after = writtenSince(agent, mark).value_or(QString());
    if (!after.contains("\"assistant\""_L1))
        return std::nullopt;
    return Text::clippedLine(refusal->match(after).captured(1), 100);
}

QCoro::Task<QString> OrderReceipt::refusal(AgentSession agent, QString mark, std::stop_token stop)
{
    if (LiveAgentKinds::fromSource(agent.source) != LiveAgentKind::Claude)
        co_return QString();
    Clock &clock = *Platform::current().clock;
    for (const auto end = clock.elapsed() + answeringTime;;) {
        const auto refusal = co_await Background::ResultOf([=] { return refusalOf(agent, mark); });
        if (refusal || stop.stop_requested() || clock.elapsed() >= end)
            co_return refusal.value_or(QString());
        co_await clock.sleep(pauseBetweenLooks, stop);
    }
}

QCoro::Task<bool> OrderReceipt::hasCome(AgentSession agent, QString mark)
{
    co_return co_await Background::ResultOf(
        [=] { return isInFilesOf(agent, mark) && refusalOf(agent, mark).value_or(QString()).isEmpty(); });
}

/*
 * Finds out whether an order reached an agent by looking for the order's mark in what the agent
 * writes. `newMark` makes the mark, and the agent's driver reads back what follows it, for which
 * `inFilesBelow` can search the conversation files. `comesTo` repeats that look until the mark
 * turns up, and `refusal` then reads the text after it for an answer given in place of work. The
 * looks block, so the coroutines run them in the background and sleep in between.
 */
#include "Sessions/Orders/OrderReceipt.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Sessions/AgentPlaces.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Orders/AgentPrompt.h"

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
    // Zero-padded, so that each mark has the same length: 255 gives "0000ff)".
    return beginOfMark + QString::asprintf("%06x)", QRandomGenerator::global()->bounded(1 << 24));
}

// A mark at the very end of a file gives an empty string, which still means found; only `nullopt`
// means that no file has it.
std::optional<QString> OrderReceipt::inFilesBelow(const QString &folder, const AgentSession &agent, const QString &mark)
{
    const QDateTime since = Platform::current().clock->now().addSecs(-std::chrono::seconds(longestAgo).count());
    for (QDirIterator files(folder, {u"*.jsonl"_s}, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        files.next();
        if (files.fileInfo().lastModified() < since)
            continue;
        // Only the last 512 KiB are searched, so a mark with more than that written after it is no
        // longer found.
        const QString end = Files::tail(files.filePath(), endOfFile).value_or(QString());
        if (const qsizetype at = end.lastIndexOf(mark); at >= 0) {
            SessionDiscovery::shared().caches().orderedAgents.store(files.filePath(), agent.cliPidOrZero());
            return end.sliced(at + mark.size());
        }
    }
    return std::nullopt;
}

std::optional<QString> OrderReceipt::inConversations(const AgentSession &agent, const QString &mark)
{
    const LiveAgentKind kind = LiveAgentKinds::fromSource(agent.source);
    const QString folder = AgentPlaces::folderOf(kind, agent.cliPidOrZero(), Platform::current());
    return inFilesBelow(folder + u'/' + CodingAgents::of(kind).conversations, agent, mark);
}

/// What Pi gets while it works stands in no file yet, but its beginning is shown above the prompt.
static bool isShownAbovePrompt(const AgentSession &agent, const QString &order)
{
    // The rows are joined with line breaks, so a beginning that wraps on the screen would not
    // match; a short one mostly fits in a row.
    constexpr qsizetype tellingLength = 30;
    const auto screen = Platform::current().terminals->screen({agent.cliPidOrZero()});
    const auto prompt = screen ? AgentPrompt::on(*screen, LiveAgentKinds::fromSource(agent.source)) : std::nullopt;
    // The prompt must be empty, or the text might still stand there unsent.
    return prompt && prompt->isEmpty()
        && screen->rows.join(u'\n').contains(order.section(u'\n', 0, 0).left(tellingLength));
}

QCoro::Task<bool> OrderReceipt::comesTo(AgentSession agent, QString order, QString mark,
                                        std::chrono::milliseconds patience, std::stop_token stop)
{
    Clock &clock = *Platform::current().clock;
    for (const auto end = clock.elapsed() + patience; !stop.stop_requested();) {
        if (co_await Background::ResultOf(
                [=] { return AgentDriver::of(agent).writtenSince(agent, mark) || isShownAbovePrompt(agent, order); }))
            co_return true;
        // Checked after the look, so even a patience of zero gets one look unless a stop was
        // requested before.
        if (clock.elapsed() >= end)
            break;
        co_await clock.sleep(pauseBetweenLooks, stop);
    }
    co_return false;
}

/// See `AgentDriver::refusalIn`.
static std::optional<QString> refusalOf(const AgentSession &agent, const QString &mark)
{
    const AgentDriver &driver = AgentDriver::of(agent);
    // None means undecided as yet, an empty string no refusal. A driver without `refusalIn` gives
    // the latter, so `refusal` returns without waiting.
    return driver.refusalIn ? driver.refusalIn(driver.writtenSince(agent, mark).value_or(QString())) : QString();
}

QCoro::Task<QString> OrderReceipt::refusal(AgentSession agent, QString mark, std::stop_token stop)
{
    Clock &clock = *Platform::current().clock;
    for (const auto end = clock.elapsed() + answeringTime;;) {
        const auto refusal = co_await Background::ResultOf([=] { return refusalOf(agent, mark); });
        if (refusal || stop.stop_requested() || clock.elapsed() >= end)
            co_return Text::clippedLine(refusal.value_or(QString()), 100);
        co_await clock.sleep(pauseBetweenLooks, stop);
    }
}

QCoro::Task<bool> OrderReceipt::hasCome(AgentSession agent, QString mark)
{
    co_return co_await Background::ResultOf([=] {
        // An undecided answer counts as no refusal here, as there is no second look.
        return AgentDriver::of(agent).writtenSince(agent, mark) && refusalOf(agent, mark).value_or(QString()).isEmpty();
    });
}

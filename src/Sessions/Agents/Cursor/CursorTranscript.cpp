/*
 * Reads the end of a Cursor transcript for two purposes: the latest messages, and signals that
 * tell whether the agent is at work. The messages are collected from the newest line backwards,
 * while the signals are replayed forwards from the last end of a turn, record by record, into one
 * `StatusSignals`. `inferCursorAgentStatus` weighs these signals against the age of the activity
 * and falls back on the messages where they decide nothing.
 */
#include "Sessions/Agents/Cursor/CursorTranscript.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/Transcripts.h"

#include <QJsonArray>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum SessionAgentStatus;

static constexpr qint64 chatBytes = 256'000;
static constexpr qint64 statusBytes = 64'000;
static constexpr qsizetype longestText = 400;
static constexpr qsizetype keptMessages = 6;
// Less than `keptMessages`, so a long run from one side still leaves room for two lines from the
// other.
static constexpr int keptOfEachSide = 4;
static constexpr auto longestSilence = 300s;

static QString roleOf(const QJsonObject &record)
{
    return record["role"_L1].toString(record["message"_L1]["role"_L1].toString());
}

static QJsonValue contentOf(const QJsonObject &record)
{
    const QJsonObject message = record["message"_L1].toObject(record);
    return message["content"_L1];
}

static QString displayText(const QJsonObject &record, const QString &role)
{
    QString text = Transcripts::extractTextContent(contentOf(record));
    return role == "user"_L1 ? Text::clipped(Transcripts::userQuery(text).trimmed(), longestText)
                             : Transcripts::shortened(text.remove("[REDACTED]"_L1).trimmed(), longestText);
}

TranscriptTail CursorTranscript::parseCursorTranscriptUncached(const QString &path)
{
    const QByteArray tail = Files::lastBytes(path, chatBytes);
    QList<SessionChatMessage> messages;
    int userLines = 0;
    int agentLines = 0;
    for (const QByteArrayView line : JsonLines::newestFirst(tail)) {
        if (messages.size() == keptMessages)
            break;
        if (agentLines == keptOfEachSide && !line.contains(R"("user")"))
            continue; // a long turn is not parsed for nothing
        const QJsonObject record = JsonLines::object(line);
        const QString role = roleOf(record);
        const bool isUser = role == "user"_L1;
        int &count = isUser ? userLines : agentLines;
        // The count is tested here too, as an agent's line may contain `"user"` and pass the check
        // above.
        if ((!isUser && role != "assistant"_L1) || count == keptOfEachSide)
            continue;
        // Text that is empty after the clean-up, such as a lone `[REDACTED]`, takes none of the
        // places.
        if (const QString text = displayText(record, role); !text.isEmpty()) {
            messages.prepend({.isUser = isUser, .text = text});
            ++count;
        }
    }
    return {.messages = messages};
}

static void applyKind(StatusSignals &signals, const QString &kind)
{
    if (Text::isAmong(kind, {u"turn_ended", u"turn_end", u"turn_complete", u"turn_completed", u"agent_end"})) {
        signals.openCount = 0;
        signals.flag = true;
        signals.openTurn.reset();
    } else if (Text::isAmong(kind, {u"tool_result", u"tool_end", u"tool_call_end", u"tool_completed"})) {
        // The start of a call may lie before the part that was read, so a result without one must
        // not push the count below zero.
        signals.openCount = std::max(0, signals.openCount - 1);
    } else if (kind.contains("tool_call"_L1) || Text::isAmong(kind, {u"tool_use", u"tool_start"})) {
        // Has to come after the ends, because `tool_call_end` contains `tool_call` as well.
        ++signals.openCount;
        signals.flag = false;
    }
    signals.lastKind = kind;
}

// After `turn_ended`, a user line without a type sets `openTurn` to Processing, a message with a
// `tool_use` block sets it to Running and the next plain message back to Processing, until another
// end clears it.
static void applyRole(StatusSignals &signals, const QString &role, const QJsonArray &blocks)
{
    signals.lastRole = role.toLower();
    if (!Text::isAmong(role, {u"user", u"assistant"}))
        return;
    signals.flag = false;
    // Versions that call tools from within a message write no records of them, but mark the end of each turn.
    if (std::ranges::any_of(blocks, [](const QJsonValue &block) { return block["type"_L1] == "tool_use"_L1; }))
        signals.openTurn = Running;
    else if (signals.openTurn || signals.lastKind == "turn_ended"_L1)
        signals.openTurn = Processing;
}

/// Nothing before the end of a turn tells what goes on now.
static QByteArray fromLastTurnEnd(const QByteArray &tail)
{
    for (const QByteArrayView line : JsonLines::newestFirst(tail)) {
        // The text search spares parsing lines that cannot match. The slice starts with the end
        // record itself, since `applyRole` needs to see it as `lastKind`; its offset relies on the
        // views pointing into `tail`.
        if (line.contains(R"("turn_ended")") && JsonLines::object(line)["type"_L1] == "turn_ended"_L1)
            return tail.sliced(line.data() - tail.constData());
    }
    return tail;
}

std::optional<StatusSignals> CursorTranscript::parseCursorStatusSignals(const QString &path)
{
    const QByteArray tail = Files::lastBytes(path, statusBytes);
    if (tail.isEmpty())
        return std::nullopt;
    StatusSignals signals;
    for (const QJsonObject &record : JsonLines(fromLastTurnEnd(tail))) {
        // The type goes first, so that `applyRole` sees the kind of the same record.
        if (const QJsonValue type = record["type"_L1]; type.isString())
            applyKind(signals, type.toString().toLower());
        if (const QString role = roleOf(record); !role.isEmpty())
            applyRole(signals, role, contentOf(record).toArray());
    }
    return signals;
}

SessionAgentStatus CursorTranscript::inferCursorAgentStatus(DiscoveryCaches &caches, const QString &transcriptPath,
                                                            const QDateTime &activityAt,
                                                            const QList<SessionChatMessage> &messages,
                                                            const QDateTime &now)
{
    const std::chrono::milliseconds age = now - activityAt;
    if (age > longestSilence)
        return Idle;
    const SessionAgentStatus fallback = Transcripts::cursorStatusFromMessages(messages, age);
    const auto file = StampedFile::at(transcriptPath);
    const auto signals = file ? caches.statusSignals.get(*file, parseCursorStatusSignals) : std::nullopt;
    if (!signals)
        return fallback;
    // A call may stay open for 90 seconds without activity; after that the agent counts as idle,
    // even below `longestSilence`.
    if (signals->openCount > 0)
        return age <= 90s ? Running : Idle;
    if (signals->openTurn) // by the file's own time: an open window counts as active, also beside an abandoned turn
        return now - file->stamp.mtime() <= longestSilence ? *signals->openTurn : Idle;
    const QString lastKind = signals->lastKind.value_or(QString());
    if (signals->flag || Text::isAmong(lastKind, {u"turn_ended", u"turn_complete", u"turn_completed"}))
        return Idle;
    // After 60 seconds of silence a user's line still means Processing, while an agent's line
    // leaves the decision to the messages.
    if ((signals->lastRole == "user"_L1 && age <= 90s) || (signals->lastRole == "assistant"_L1 && age <= 20s))
        return Processing;
    return fallback;
}

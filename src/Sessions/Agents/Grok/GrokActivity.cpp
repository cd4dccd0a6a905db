/*
 * Judges from the logs in a session folder whether work is going on and when the session was last
 * active. The phase log is asked first. If it yields nothing, the log of updates decides, by its
 * last kind of update, its count of open tool calls and the age of the activity. Both parsers go
 * through the caller's cache under the path of their own log, so their results don't mix.
 */
#include "Sessions/Agents/Grok/GrokActivity.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/Transcripts.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum SessionAgentStatus;

static constexpr qint64 updatesBytes = 96'000;
static constexpr qint64 eventsBytes = 16'000;
static constexpr auto permissionPrompt = "permission_prompt"_L1;

/// What "events.jsonl" tells: `lastKind` is the phase of the turn, or "turn_ended".
static std::optional<StatusSignals> parsePhase(const QString &path)
{
    // An event further back than these bytes goes unseen. With no known event in them the result
    // is empty, and the status then comes from the updates.
    const QByteArray tail = Files::lastBytes(path, eventsBytes);
    // The newest line of a known type decides, and lines of other types are passed over. A
    // "permission_resolved" after a request therefore ends the wait.
    for (const QByteArrayView line : JsonLines::newestFirst(tail)) {
        const QJsonObject event = JsonLines::object(line);
        const QString type = event["type"_L1].toString();
        if (type == "phase_changed"_L1)
            return StatusSignals{.lastKind = event["phase"_L1].toString(), .at = Transcripts::isoTime(event["ts"_L1])};
        if (type == "permission_requested"_L1)
            return StatusSignals{.lastKind = permissionPrompt, .at = Transcripts::isoTime(event["ts"_L1])};
        if (Text::isAmong(type, {u"turn_started", u"turn_ended", u"permission_resolved"}))
            return StatusSignals{.lastKind = type};
    }
    return std::nullopt;
}

static std::optional<StatusSignals> phaseOf(DiscoveryCaches &caches, const QString &sessionDir)
{
    return caches.statusSignals.get(sessionDir + "/events.jsonl"_L1, parsePhase);
}

static SessionAgentStatus statusByUpdates(const StatusSignals &signals, std::chrono::milliseconds age)
{
    const QString kind = signals.lastKind.value_or(QString());
    // An open call outweighs the last kind: with one call open, a message chunk 60 seconds old
    // still means Running, while the chunk alone would be Idle after 45.
    if (signals.openCount > 0 || Text::isAmong(kind, {u"tool_call", u"tool_call_update"}))
        return age <= 90s ? Running : Idle;
    if (Text::isAmong(kind,
                      {u"agent_message_chunk", u"agent_thought_chunk", u"agent_message", u"message_chunk",
                       u"goal_updated", u"hook_execution", u"task_backgrounded"}))
        return age <= 45s ? Processing : Idle;
    if (Text::isAmong(kind,
                      {u"agent_end", u"turn_complete", u"turn_completed", u"session_info_update",
                       u"available_commands_update", u"task_completed"}))
        return Idle;
    // A kind not named above, or none at all, counts as work for a short while only.
    return age <= 12s ? Processing : Idle;
}

std::optional<QDateTime> GrokActivity::grokSessionLastActivity(const QString &sessionDir)
{
    std::optional<QDateTime> latest;
    for (const QLatin1StringView log : {"/updates.jsonl"_L1, "/chat_history.jsonl"_L1}) {
        // An empty optional compares less than one with a value, so the first stamp found replaces
        // it.
        if (const auto stamp = FileStamp::of(sessionDir + log))
            latest = std::max(latest, std::optional(stamp->mtime()));
    }
    if (latest)
        return latest;
    // The summary counts only if neither log has a stamp. The result stays empty if it holds no
    // time either.
    const QJsonValue summary = Transcripts::readJson(sessionDir + "/summary.json"_L1);
    const auto lastActive = Transcripts::isoTime(summary["last_active_at"_L1]);
    return lastActive ? lastActive : Transcripts::isoTime(summary["updated_at"_L1]);
}

SessionAgentStatus GrokActivity::inferGrokStatus(DiscoveryCaches &caches, const QString &sessionDir,
                                                 const QDateTime &activityAt, const QDateTime &now)
{
    const std::chrono::milliseconds age = now - activityAt;
    // This comes before the logs: a phase that never ended must not keep a session busy for ever,
    // and an empty folder would turn the paths below into files at the root.
    if (age > 120s || sessionDir.isEmpty())
        return Idle;
    if (const auto signals = phaseOf(caches, sessionDir)) {
        const QString phase = signals->lastKind.value_or(QString());
        // A session that waits for permission is Idle here. The scanner finds the wait separately,
        // through waitsForPermission.
        if (phase == permissionPrompt || phase == "turn_ended"_L1)
            return Idle;
        // Any other phase is Processing, and so are "turn_started" and "permission_resolved",
        // which parsePhase hands on as if they were phases.
        return phase == "tool_execution"_L1 ? Running : Processing;
    }
    const auto signals = caches.statusSignals.get(sessionDir + "/updates.jsonl"_L1, parseGrokStatusSignals);
    return signals ? statusByUpdates(*signals, age) : Idle;
}

bool GrokActivity::waitsForPermission(DiscoveryCaches &caches, const QString &sessionDir,
                                      const std::optional<QDateTime> &startedAt)
{
    const auto signals = phaseOf(caches, sessionDir);
    // One second of slack: for a process started at 12:00:10, a request of 12:00:09 still counts
    // and one of 12:00:08 doesn't. If either time is unknown, the request counts.
    return signals && signals->lastKind == permissionPrompt
        && (!startedAt || !signals->at || *signals->at >= startedAt->addSecs(-1));
}

std::optional<StatusSignals> GrokActivity::parseGrokStatusSignals(const QString &path)
{
    const QByteArray tail = Files::lastBytes(path, updatesBytes);
    if (tail.isEmpty())
        return std::nullopt;
    StatusSignals signals;
    for (const QJsonObject &line : JsonLines(tail)) {
        const QJsonValue update = line["params"_L1]["update"_L1];
        const QString kind = update["sessionUpdate"_L1].toString();
        if (kind.isEmpty())
            continue;
        signals.lastKind = kind;
        const bool isOver =
            Text::isAmong(update["status"_L1].toString(), {u"completed", u"failed", u"error", u"cancelled"});
        // Two calls and one completed update leave 1 open. The count stops at 0, because the tail
        // may hold the end of a call whose start lies before it. The end of a turn clears calls
        // that never reported theirs.
        if (kind == "tool_call"_L1)
            ++signals.openCount;
        else if (kind == "tool_call_update"_L1 && isOver)
            signals.openCount = std::max(0, signals.openCount - 1);
        else if (Text::isAmong(kind, {u"tool_call_end", u"agent_end", u"turn_complete", u"turn_completed"}))
            signals.openCount = 0;
    }
    return signals;
}

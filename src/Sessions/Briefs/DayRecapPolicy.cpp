/*
 * Reads timed lines of talk from the end of an agent's log and cuts them down to a window of time.
 * A row with an "update" object is a chunk of streamed text and is joined to the chunks before it;
 * any other row is tried as a whole message. What has no speaker, text or usable time is dropped.
 * All times pass through the same checks, which turn numbers and text into UTC.
 */
#include "Sessions/Briefs/DayRecapPolicy.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using DayRecapPolicy::TimedLine;

namespace {

// Chunks of one speaker that are further apart than this are separate lines.
constexpr qint64 chunkGapMs = 2000;

std::optional<QDateTime> sinceEpoch(double milliseconds)
{
    constexpr double latest = 1e15;
    // Written as a negation so that NaN, which fails every comparison, is refused too. The limit
    // also keeps the rounding within the range of a qint64.
    if (!(std::abs(milliseconds) < latest))
        return {};
    return QDateTime::fromMSecsSinceEpoch(qRound64(milliseconds), Qt::UTC);
}

QJsonValue firstPresent(std::initializer_list<QJsonValue> values)
{
    // A value that is null counts as present and hides those after it; only a missing one is
    // passed over.
    const auto present = std::ranges::find_if_not(values, &QJsonValue::isUndefined);
    return present == values.end() ? QJsonValue() : *present;
}

/// With the chunk's blanks at both ends: those part its words from the next chunk's.
std::optional<TimedLine> chunkOf(const QJsonObject &row, const QJsonValue &update)
{
    const QString kind = update["sessionUpdate"_L1].toString();
    const bool isUser = Text::isAmong(kind, {u"user_message_chunk", u"user_message", u"user"});
    if (!isUser
        && !Text::isAmong(kind, {u"agent_message_chunk", u"agent_message", u"assistant_message_chunk", u"assistant"}))
        return {};
    const QString text = update["content"_L1]["text"_L1].toString(update["text"_L1].toString());
    auto at = DayRecapPolicy::parseTimestamp(firstPresent({row["timestamp"_L1], update["timestamp"_L1]}));
    // The agent's own stamp is used only if neither the row nor the update has a time that can be
    // read.
    if (const QJsonValue stamp = update["_meta"_L1]["agentTimestampMs"_L1]; !at && stamp.isDouble())
        at = sinceEpoch(stamp.toDouble());
    return at && !text.isEmpty() ? std::optional(TimedLine{isUser, text, *at}) : std::nullopt;
}

QString extractFlatText(const QJsonValue &content)
{
    QStringList pieces;
    for (const QJsonObject &block : Json::as<QList<QJsonObject>>(content).value_or(QList<QJsonObject>())) {
        if (block["text"_L1].isString())
            pieces << block["text"_L1].toString();
    }
    // Content that is a plain string is taken as it is; otherwise the texts of its blocks are
    // joined with blanks.
    return content.toString(pieces.join(u' ')).trimmed();
}

std::optional<TimedLine> flatLineOf(const QJsonObject &row)
{
    const QString type = row["type"_L1].toString().toLower();
    const bool isUser = Text::isAmong(type, {u"user", u"user_message"});
    if (!isUser && !Text::isAmong(type, {u"assistant", u"agent"}))
        return {};
    const QString text = extractFlatText(row["content"_L1]);
    const auto at =
        DayRecapPolicy::parseTimestamp(firstPresent({row["timestamp"_L1], row["createdAt"_L1], row["time"_L1]}));
    return at && !text.isEmpty() ? std::optional(TimedLine{isUser, text, *at}) : std::nullopt;
}

void appendChunk(QList<TimedLine> &lines, const TimedLine &chunk)
{
    // The gap is measured from the last chunk, as `at` moves along with each one. Chunks at 0,
    // 1500 and 3000 ms thus make one line, timed at 3000.
    if (!lines.isEmpty() && lines.last().isUser == chunk.isUser && lines.last().at.msecsTo(chunk.at) < chunkGapMs) {
        lines.last().text += chunk.text;
        lines.last().at = chunk.at;
    } else if (!chunk.text.trimmed().isEmpty()) {
        // Blanks alone may continue a line, but not begin one.
        lines << chunk;
    }
}

} // namespace

QList<TimedLine> DayRecapPolicy::timedLines(const QString &updatesPath, qint64 maxBytes)
{
    QList<TimedLine> lines;
    for (const QJsonObject &row : JsonLines(Files::lastBytes(updatesPath, maxBytes))) {
        if (const QJsonValue update = row["params"_L1]["update"_L1]; !update.isObject()) {
            if (const auto line = flatLineOf(row))
                lines << *line;
        } else if (const auto chunk = chunkOf(row, update)) {
            appendChunk(lines, *chunk);
        }
    }
    // Trimming has to wait until the chunks are joined, or words at their borders would run
    // together.
    for (TimedLine &line : lines)
        line.text = line.text.trimmed();
    return lines;
}

QList<TimedLine> DayRecapPolicy::linesInWindow(QList<TimedLine> lines, const QDateTime &windowStart, qsizetype limit)
{
    lines.removeIf([&windowStart](const TimedLine &line) { return line.at < windowStart; });
    // What an agent did on its own, without a word from the user in the window, is not reported.
    // This is decided before the limit is applied, so the user's line itself may be cut off.
    if (std::ranges::none_of(lines, &TimedLine::isUser))
        return {};
    // last() needs a count between 0 and the size, so a negative or too large limit is brought
    // into that range.
    return lines.last(std::clamp<qsizetype>(limit, 0, lines.size()));
}

std::optional<QDateTime> DayRecapPolicy::parseTimestamp(const QJsonValue &value)
{
    static const Expression internetTime(uR"(^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d+)?(?:Z|[+-]\d\d:?\d\d)\z)");
    const QString text = value.toString();
    if (text.contains(internetTime)) {
        const QDateTime time = QDateTime::fromString(text, Qt::ISODateWithMs);
        return time.isValid() ? std::optional(time.toUTC()) : std::nullopt;
    }
    // A number may also be written as text, but blanks around it make it 0, which is refused
    // below.
    const double number = value.toDouble(text == text.trimmed() ? text.toDouble() : 0);
    // The size tells the unit: 1700000000000 is taken for milliseconds, 1700000000 for seconds and
    // multiplied by 1000. A number up to 1e9, such as a counter, is no time at all.
    if (number > 1e12)
        return sinceEpoch(number);
    return number > 1e9 ? sinceEpoch(number * 1000) : std::nullopt;
}

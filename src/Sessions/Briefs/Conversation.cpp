/*
 * Collects the last things said in a session and writes them out for a brief. Lines come from the
 * agent's driver if a span is asked for, then from the end of the transcript, and from the card's
 * recent messages if neither yields anything. The rows of several agents' formats are brought to
 * one form by lineOf, which drops what nobody said. Lists are kept oldest first, while render goes
 * through them from the newest.
 */
#include "Sessions/Briefs/Conversation.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Text.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Claude/ClaudeTranscriptQuestions.h"
#include "Sessions/Agents/Grok/GrokChat.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/WorkOrder.h"

#include <ranges>

using namespace Qt::StringLiterals;
using DayRecapPolicy::TimedLine;

static constexpr qsizetype longestLine = 2400;
static constexpr qint64 tailBytes = 500'000;

/// The user's words; empty for what the agent wrote in the user's name, though nobody typed it.
static QString typedText(const QJsonObject &row, const QString &text)
{
    const bool isMarked =
        row["isMeta"_L1].toBool() || row["isCompactSummary"_L1].toBool() || row["synthetic_reason"_L1].isString();
    if (isMarked || Text::startsWithAny(text, {u"[Request interrupted by user", u"# AGENTS.md instructions"}))
        return {};
    return GrokChat::sanitizeGrokDisplayText(WorkOrder::goalOf(text), longestLine);
}

// Gives nothing for a row that is neither the user's nor the assistant's, or that has no text left
// once it is cleaned.
static std::optional<TimedLine> lineOf(const QJsonObject &row, const QDateTime &byDefault)
{
    if (row["type"_L1] == "api-request-blob"_L1) // repeats what was sent to the model
        return {};
    // The message may be wrapped in "payload"; if not, messageOf finds it. The role is likewise
    // looked for in the message, then in the row, and last in the row's type.
    const QJsonObject message = row["payload"_L1].toObject(ClaudeTranscriptQuestions::messageOf(row));
    const QString role = message["role"_L1].toString(row["role"_L1].toString(row["type"_L1].toString()));
    const bool isUser = role == "user"_L1;
    if (!isUser && role != "assistant"_L1)
        return {};
    QString text = Transcripts::extractTextContent(message["content"_L1]);
    text = isUser ? typedText(row, ClaudeTranscriptQuestions::withoutPasteTags(text)) : text.remove("[REDACTED]"_L1);
    // A question put to the user is a block of its own and not part of the text, so it is added on
    // a new line.
    for (const QJsonValue block : message["content"_L1].toArray()) {
        if (const auto question =
                ClaudeTranscriptQuestions::blockingQuestion(block.toObject(), Transcripts::Choices::Explained))
            text += u'\n' + *question;
    }
    text = text.trimmed();
    if (text.isEmpty())
        return {};
    return TimedLine{isUser, text, DayRecapPolicy::parseTimestamp(row["timestamp"_L1]).value_or(byDefault)};
}

QList<TimedLine> Conversation::lastLines(const AgentSession &card, qsizetype limit, const std::optional<Span> &span)
{
    QList<TimedLine> lines = span ? AgentDriver::of(card).linesIn(*span, card, limit) : QList<TimedLine>();
    // The driver's lines have no row any more, so typedText can judge them by their text alone.
    for (TimedLine &line : lines)
        line.text = line.isUser ? typedText({}, line.text) : line.text.trimmed();
    lines.removeIf([](const TimedLine &line) { return line.text.isEmpty(); });
    const QByteArray tail = card.transcriptPath
        ? Files::lastBytes(*card.transcriptPath, span ? DayRecapPolicy::bytesOfDays : tailBytes)
        : QByteArray();
    // Going from the newest back, the loop can stop as soon as there are enough lines, counting
    // those of the driver.
    for (const QByteArrayView text : JsonLines::newestFirst(tail)) {
        if (lines.size() >= limit)
            break;
        // A cheap look at the raw bytes spares parsing rows that cannot hold a message.
        if (!text.contains(R"("user")") && !text.contains(R"("assistant")") && !text.contains(R"("queued_command")"))
            continue; // most bytes are results of tools
        const auto line = lineOf(JsonLines::object(text), card.lastActivity);
        // Rows get older from here on, so the first one before the span ends the search. The
        // card's messages are not consulted then, even if nothing was found.
        if (line && span && line->at < span->start)
            return lines;
        if (line && (!span || line->at < span->end))
            lines.prepend(*line);
    }
    // The card tells of the session as it is now, so it may stand in for a past span only if its
    // last activity falls within that span.
    const bool isOfThen = !span || (card.lastActivity >= span->start && card.lastActivity < span->end);
    if (!lines.isEmpty() || !isOfThen)
        return lines;
    for (const SessionChatMessage &message : card.recentMessages | std::views::reverse) {
        if (lines.size() < limit && !message.text.trimmed().isEmpty())
            lines.prepend({message.isUser, message.text, card.lastActivity});
    }
    return lines;
}

QString Conversation::render(const QList<TimedLine> &lines, qsizetype characters, const QString &timeFormat)
{
    if (lines.isEmpty())
        return u"(no conversation recorded)"_s;
    // Where an agent records no times, all lines have that of the card.
    const bool isTimed = lines.size() == 1 || lines.constFirst().at != lines.constLast().at;
    QStringList rows;
    qsizetype left = characters;
    for (const TimedLine &line : lines | std::views::reverse) {
        // The budget is checked before a line is added, not after, so the last line taken may go
        // beyond `characters` by its own length.
        if (left <= 0) {
            rows << u"(%1 earlier lines left out)"_s.arg(lines.size() - rows.size());
            break;
        }
        // With 4000 characters the newest line gets 1000, the next three 800 each and those before
        // them 260.
        const qsizetype room = rows.isEmpty() ? characters / 4 // the user most likely asks about this one
            : rows.size() < 4                 ? std::min<qsizetype>(900, characters / 5)
                                              : std::min<qsizetype>(260, characters / 8);
        rows << (isTimed ? line.at.toLocalTime().toString(timeFormat) : QString())
                + (line.isUser ? "user: "_L1 : "agent: "_L1) + Transcripts::shortened(line.text.simplified(), room);
        left -= rows.last().size();
    }
    return rows.join(u'\n');
}

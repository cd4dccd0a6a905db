#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/Briefs/DayRecapPolicy.h"

/// More of a session's conversation than its card holds, whatever agent wrote it down.
namespace Conversation {

/// A stretch of time; the session may have gone on since.
struct Span
{
    QDateTime start, end;
};

/// The last lines, oldest first: from the end of the transcript, else from the card. Reads the disk.
/// A line whose time is not recorded has that of the card.
QList<DayRecapPolicy::TimedLine> lastLines(const AgentSession &card, qsizetype limit,
                                           const std::optional<Span> &span = {});

/// The newest line first, so that a brief which is cut short loses the oldest; about so many characters at most.
/// Each line begins with its time if there is a `timeFormat`.
QString render(const QList<DayRecapPolicy::TimedLine> &lines, qsizetype characters, const QString &timeFormat = {});

} // namespace Conversation

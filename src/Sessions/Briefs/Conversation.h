#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/Briefs/DayRecapPolicy.h"

/// More of a session's conversation than its card holds, whatever agent wrote it down.
namespace Conversation {

/// How far back in the transcript.
struct Reach
{
    QDateTime before = {}; ///< what was said since then is passed over
    qint64 bytes = 500'000;
};

/// The last lines, oldest first: from the end of the transcript, else from the card. Reads the disk.
/// A line whose time is not recorded has that of the card.
QList<DayRecapPolicy::TimedLine> lastLines(const AgentSession &card, qsizetype limit, const Reach &reach = {});

/// The newest first, so that a brief which is cut short loses the oldest; about so many characters at most.
QString render(const QList<DayRecapPolicy::TimedLine> &lines, qsizetype characters);

} // namespace Conversation

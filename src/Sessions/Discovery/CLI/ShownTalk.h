#pragma once

#include "Sessions/SessionChatMessage.h"

#include <QDateTime>

#include <functional>
#include <optional>

class ScanContext;
struct TerminalScreen;

/// Pi and OpenCode write nothing down when the user begins a conversation or goes back to one, but show it.
namespace ShownTalk {

struct Talk
{
    QString name;
    QList<SessionChatMessage> messages;
};

/// The name of the one whose last prompt stands lowest, empty for a new one; none if neither is seen.
std::optional<QString> on(const TerminalScreen &screen, const QList<Talk> &talks);

/// Likewise, for an agent that was last seen to write at that time. None too if nobody has typed there since.
std::optional<QString> of(int pid, const QDateTime &lastWritten, const ScanContext &scan,
                          const std::function<QList<Talk>()> &talks);

} // namespace ShownTalk

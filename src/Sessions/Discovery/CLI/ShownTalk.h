#pragma once

#include "Sessions/SessionChatMessage.h"

#include <QDateTime>
#include <QHash>

#include <functional>
#include <optional>

class ScanContext;
struct CLIAgentProcess;
struct TerminalScreen;

/// Pi and OpenCode write nothing down when the user begins a conversation or goes back to one, but show it.
namespace ShownTalk {

struct Talk
{
    QString name;
    QList<SessionChatMessage> messages;
    QDateTime promptedAt = {}; ///< the last time, if that is known
};

/// Letters and digits: rows are broken anywhere, and signs drawn in their own way.
QString gist(const QString &text);

/// The name of the one whose last prompt stands lowest, empty for a new one; none if neither is seen.
std::optional<QString> on(const TerminalScreen &screen, const QList<Talk> &talks);

/// Likewise, for one of the running agents that was last seen to write at that time. None too if nobody has typed there
/// since. While its screen can't be read, it shows what it showed before.
std::optional<QString> of(int pid, const QList<CLIAgentProcess> &agents, const QDateTime &lastWritten,
                          const ScanContext &scan, const std::function<QList<Talk>()> &talks);

/// The talk that each of these neighbours shows, by process id, as far as its screen or its keys tell. Where they were
/// started together, the times of their files don't.
QHash<int, QString> ofNeighbours(const QList<int> &pids, const QList<CLIAgentProcess> &agents, const ScanContext &scan,
                                 const QStringList &names, const std::function<QList<Talk>()> &talks);

struct Reading
{
    QDateTime untouchedSince, at;
    std::optional<QString> name;
    QStringList names = {}; ///< of all that it was looked for among
    bool isOpen = false; ///< whether it is still to be told from the newest of them
};

} // namespace ShownTalk

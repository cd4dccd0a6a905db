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
};

/// Letters and digits: rows are broken anywhere, and signs drawn in their own way.
QString gist(const QString &text);

/// The name of the one whose last prompt stands lowest, empty for a new one; none if neither is seen.
std::optional<QString> on(const TerminalScreen &screen, const QList<Talk> &talks);

/// What the terminals of these processes show now, by process id, empty for a new one. Without those that can't be read, or
/// show none of them.
QHash<int, QString> now(const QList<int> &pids, const QList<CLIAgentProcess> &agents, const ScanContext &scan,
                        const QStringList &names, const std::function<QList<Talk>()> &talks);

/// Of the windows, or panes of tmux, that belong to one of these agents alone, by its process id. Codex and OpenCode name
/// their talk there.
QHash<int, QString> titles(const QList<CLIAgentProcess> &agents, const ScanContext &scan);
/// There it may be cut short.
bool isCalled(const QString &name, const QString &title);

struct Reading
{
    QDateTime untouchedSince, at;
    std::optional<QString> name;
    QStringList names = {}; ///< of all that it was looked for among
};

} // namespace ShownTalk

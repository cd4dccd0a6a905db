#pragma once

#include <QHash>

class ScanContext;
struct CLIAgentProcess;

/// Codex and OpenCode name their conversation in the title of their terminal.
namespace ShownConversation {

/// Letters and digits: rows are broken anywhere, and signs drawn in their own way.
QString gist(const QString &text);

/// Of the windows, or panes of tmux, that belong to one of these agents alone, by its process id.
QHash<int, QString> titles(const QList<CLIAgentProcess> &agents, const ScanContext &scan);
/// There it may be cut short.
bool isCalled(const QString &name, const QString &title);

} // namespace ShownConversation

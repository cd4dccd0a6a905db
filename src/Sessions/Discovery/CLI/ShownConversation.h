#pragma once

#include <QHash>

class ScanContext;
struct CLIAgentProcess;

/// Codex and OpenCode name their conversation in the title of their terminal.
namespace ShownConversation {

/// Only the letters and digits: a terminal breaks a text anywhere, and draws signs in its own way.
QString gist(const QString &text);

/// The titles of windows, or panes of tmux, that belong to one of these agents alone, by its process id.
QHash<int, QString> titles(const QList<CLIAgentProcess> &agents, const ScanContext &scan);
/// Whether a title is this name, which a terminal may have cut short: "Count the be...".
bool isCalled(const QString &name, const QString &title);

} // namespace ShownConversation

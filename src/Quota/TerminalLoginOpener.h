#pragma once

#include <QString>

/// Runs a sign-in in a terminal window that stays open afterwards.
namespace TerminalLoginOpener {

/// Runs the command as a script in `~/.brillhaven/login`, or directly if that can't be written. False if no terminal
/// was started.
[[nodiscard]] bool open(const QString &command, const QString &slug, const QString &preface);

/// The user's own shell if it understands the script's lines, else bash.
QString loginShell();

} // namespace TerminalLoginOpener

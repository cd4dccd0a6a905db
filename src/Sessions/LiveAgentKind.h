#pragma once

#include "Sessions/SessionResumeMode.h"

#include <QSet>
#include <QStringList>

#include <array>
#include <optional>

enum class LiveAgentKind { Cursor, Claude, Codex, Grok, OpenGrok, Vaviru, Pi, OpenCode, Other };

/// All that differs from one kind of coding agent to the next.
namespace LiveAgentKinds {

inline constexpr std::array supported{LiveAgentKind::Cursor, LiveAgentKind::Claude,   LiveAgentKind::Codex,
                                      LiveAgentKind::Grok,   LiveAgentKind::OpenGrok, LiveAgentKind::Vaviru,
                                      LiveAgentKind::Pi,     LiveAgentKind::OpenCode};

/// The `source` of its cards, and the word by which the kind is stored.
const QString &sessionSource(LiveAgentKind kind);
std::optional<LiveAgentKind> fromRawValue(QStringView word);
const QString &displayName(LiveAgentKind kind);

/// How the user names it.
const QStringList &queryTokens(LiveAgentKind kind);
/// What marks the title of a window as one of its own.
const QStringList &titleHints(LiveAgentKind kind);
const QStringList &pathSubstrings(LiveAgentKind kind);
/// For a tool that an interpreter runs.
const QStringList &argSubstrings(LiveAgentKind kind);
const QStringList &desktopBundleIds(LiveAgentKind kind);

/// Words that mean a session without saying which.
const QSet<QString> &vagueAgentTokens();

LiveAgentKind fromSource(const QString &source);
std::optional<LiveAgentKind> mentionedIn(const QString &text);

/// True for a helper, a server or a sibling tool that only looks like a session of this kind.
bool shouldSkipProcess(LiveAgentKind kind, const QString &path, const QStringList &args);

/// Whether its tool can be started with a first prompt.
bool takesOrderAsArgument(LiveAgentKind kind);

/// The shell line that opens its tool in a terminal; none for a kind without one, or that can't take the `order`.
/// `cwd` and `order` may be empty.
std::optional<QString> openCLICommand(LiveAgentKind kind, const QString &cwd, const SessionResumeMode &resume,
                                      const QString &home, const QString &order = {});

} // namespace LiveAgentKinds

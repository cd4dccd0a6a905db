#pragma once

#include "Sessions/SessionResumeMode.h"
#include "Settings/CodingAgent.h"

#include <QSet>

/// What the records of the coding agents tell: which one is meant, runs or is to be started.
namespace LiveAgentKinds {

using CodingAgents::supported;

/// The `source` of a kind's cards, and the word by which the kind is stored.
const QString &sessionSource(LiveAgentKind kind);
std::optional<LiveAgentKind> fromRawValue(QStringView word);
const QString &displayName(LiveAgentKind kind);

/// How users name agents of that kind.
const QStringList &queryTokens(LiveAgentKind kind);
/// The `queryTokens` without "open grok", which in an order asks to open Grok.
QStringList namesInOrders(LiveAgentKind kind);
/// What marks the title of an agent's window.
const QStringList &titleHints(LiveAgentKind kind);
const QStringList &pathSubstrings(LiveAgentKind kind);
/// What marks the arguments of an interpreter that runs the agent.
const QStringList &argSubstrings(LiveAgentKind kind);
const QStringList &desktopBundleIds(LiveAgentKind kind);

/// The `queryTokens` of all kinds.
const QSet<QString> &agentNames();

LiveAgentKind fromSource(const QString &source);
std::optional<LiveAgentKind> mentionedIn(const QString &text);

/// By the path of what a process runs, in lower case.
bool isExecutableOf(LiveAgentKind kind, const QString &path);
/// By the script or module that an interpreter runs, in lower case.
bool isScriptOf(LiveAgentKind kind, const QString &script);
/// True for a helper, a server or a sibling tool that only looks like a session of this kind.
bool shouldSkipProcess(LiveAgentKind kind, const QString &path, const QStringList &args);

/// Whether such an agent works in a terminal, and lives as long as its process.
bool runsInTerminal(LiveAgentKind kind);
/// Whether such an agent can be started with a first prompt.
bool takesOrderAsArgument(LiveAgentKind kind);

/// The shell line that opens such an agent in a terminal; none for a kind without one, or that can't take the `order`.
/// `cwd` and `order` may be empty.
std::optional<QString> openCLICommand(LiveAgentKind kind, const QString &cwd, const SessionResumeMode &resume,
                                      const QString &home, const QString &order = {});

} // namespace LiveAgentKinds

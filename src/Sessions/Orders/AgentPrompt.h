#pragma once

#include "Sessions/LiveAgentKind.h"

struct SessionChatMessage;
struct TerminalScreen;

/// The prompt of a coding agent, as its terminal shows it.
struct AgentPrompt
{
    /// None where an open menu, a page or a shell's prompt stands in its place.
    std::optional<QString> text;
    /// Claude Code puts a draft aside at Ctrl+S, and brings it back after the next prompt. It keeps only one.
    bool canPutAside = false;

    /// None if nothing is known of how this agent draws.
    static std::optional<AgentPrompt> on(const TerminalScreen &screen, LiveAgentKind kind);

    bool isEmpty() const { return text && text->isEmpty(); }
    /// Whether the order stands at the prompt. A long one is shown as "[Pasted text #1]".
    bool holds(const QString &order) const;

    /// Whether the screen shows the end of this conversation above a prompt of Codex.
    static bool isBelow(const QList<SessionChatMessage> &conversation, const TerminalScreen &screen);
};

#pragma once

#include "Sessions/LiveAgentKind.h"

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

    // Most agents draw a line above and below their prompt.
    /// "────", perhaps with a status or the session's name in it: "──── quince ─".
    static bool isRule(const QString &row);
    /// The rows between the two drawn lines around the cursor.
    static std::optional<QStringList> rowsBetweenRules(const TerminalScreen &screen);
    /// The prompt between them, behind its `sign`.
    static AgentPrompt betweenRules(const TerminalScreen &screen, QStringView sign);
};

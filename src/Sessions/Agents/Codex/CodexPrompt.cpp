#include "Sessions/Agents/Codex/CodexPrompt.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"

#include <ranges>

using namespace Qt::StringLiterals;

static const Expression menuChoice(uR"(^›\s*\d+\.\s)"); // "› 1. Yes, proceed"

/// The row in which the prompt begins; none at a menu.
static std::optional<int> startOfPrompt(const TerminalScreen &screen)
{
    for (int row = screen.cursorRow; row >= 0; --row) {
        const QString line = screen.rows.value(row).trimmed();
        if (line.startsWith(u'›'))
            return line.contains(menuChoice) ? std::nullopt : std::optional(row);
    }
    return std::nullopt;
}

/// Codex shades its prompt if the terminal tells its colours, and else draws a line above and below.
std::optional<AgentPrompt> CodexPrompt::on(const TerminalScreen &screen)
{
    if (AgentPrompt::rowsBetweenRules(screen))
        return AgentPrompt::betweenRules(screen, u"›");
    const auto first = startOfPrompt(screen);
    if (!first
        || std::ranges::any_of(screen.rows.first(screen.cursorRow + 1) | std::views::drop(*first), AgentPrompt::isRule))
        return AgentPrompt();
    QStringList rows;
    for (int row = *first; !screen.rows.value(row).trimmed().isEmpty(); ++row)
        rows << screen.rows[row].trimmed();
    return AgentPrompt{rows.join(u'\n').sliced(1).trimmed()};
}

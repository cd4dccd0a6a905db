#include "Sessions/Agents/Codex/CodexPrompt.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/CLI/ShownConversation.h"
#include "Sessions/SessionChatMessage.h"

#include <ranges>

using namespace Qt::StringLiterals;
using ShownConversation::gist;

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

bool CodexPrompt::isBelow(const QList<SessionChatMessage> &conversation, const TerminalScreen &screen)
{
    constexpr qsizetype tellingLength = 8; // what is left of a line that the terminal broke may be too short to tell
    const auto newest = [&](bool isUsers) {
        const auto found =
            std::ranges::find(conversation.rbegin(), conversation.rend(), isUsers, &SessionChatMessage::isUser);
        return found == conversation.rend() ? QString() : found->text;
    };
    const QStringList rows = screen.rows.first(startOfPrompt(screen).value_or(int(screen.rows.size())));
    for (const QString &row : rows | std::views::reverse) {
        const QString line = row.trimmed();
        if (!line.startsWith(u'›') || line.contains(menuChoice))
            continue;
        const QString drawn = gist(line), prompt = gist(newest(true));
        return !prompt.isEmpty() && (prompt.startsWith(drawn) || drawn.startsWith(prompt));
    }
    // A long answer has moved its prompt out of sight.
    QStringList drawn;
    for (const QString &row : rows)
        drawn << gist(row);
    drawn.removeIf([](const QString &row) { return row.size() < tellingLength; });
    return std::ranges::any_of(newest(false).split(u'\n'),
                               [&](const QString &text) { return Text::startsWithAny(gist(text), drawn); });
}

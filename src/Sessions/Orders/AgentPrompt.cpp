#include "Sessions/Orders/AgentPrompt.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/CLI/ShownConversation.h"
#include "Sessions/SessionChatMessage.h"

#include <ranges>

using namespace Qt::StringLiterals;
using ShownConversation::gist;

namespace {

/// "────", perhaps with a status or the session's name in it: "──── quince ─".
bool isRule(const QString &row)
{
    const QString line = row.trimmed();
    return line.startsWith(u"──") && line.endsWith(u'─');
}

/// The rows between the two drawn lines around the cursor.
std::optional<QStringList> rowsBetweenRules(const TerminalScreen &screen)
{
    const int last = int(screen.rows.size()) - 1;
    int above = screen.cursorRow - 1, below = screen.cursorRow + 1;
    while (above >= 0 && !isRule(screen.rows[above]))
        --above;
    while (below <= last && !isRule(screen.rows[below]))
        ++below;
    if (above < 0 || below > last)
        return std::nullopt;
    return screen.rows.mid(above + 1, below - above - 1);
}

AgentPrompt betweenRules(const TerminalScreen &screen, QStringView sign)
{
    const auto rows = rowsBetweenRules(screen);
    QString text = rows ? rows->join(u'\n').trimmed() : QString();
    if (!rows || (!sign.isEmpty() && !text.startsWith(sign)) || text.startsWith(u'!'))
        return {};
    return {text.sliced(sign.size()).trimmed()};
}

AgentPrompt ofClaude(const TerminalScreen &screen)
{
    AgentPrompt prompt = betweenRules(screen, u"❯");
    prompt.canPutAside = prompt.text && !prompt.isEmpty()
        && std::ranges::none_of(screen.rows, [](const QString &row) { return row.contains("draft stashed"_L1); });
    return prompt;
}

const Expression menuChoice(uR"(^›\s*\d+\.\s)"); // "› 1. Yes, proceed"

/// The row in which the prompt of Codex begins; none at a menu.
std::optional<int> startOfCodexPrompt(const TerminalScreen &screen)
{
    for (int row = screen.cursorRow; row >= 0; --row) {
        const QString line = screen.rows.value(row).trimmed();
        if (line.startsWith(u'›'))
            return line.contains(menuChoice) ? std::nullopt : std::optional(row);
    }
    return std::nullopt;
}

/// Codex shades its prompt if the terminal tells its colours, and else draws a line above and below.
AgentPrompt ofCodex(const TerminalScreen &screen)
{
    if (rowsBetweenRules(screen))
        return betweenRules(screen, u"›");
    const auto first = startOfCodexPrompt(screen);
    if (!first || std::ranges::any_of(screen.rows.first(screen.cursorRow + 1) | std::views::drop(*first), isRule))
        return {};
    QStringList rows;
    for (int row = *first; !screen.rows.value(row).trimmed().isEmpty(); ++row)
        rows << screen.rows[row].trimmed();
    return {rows.join(u'\n').sliced(1).trimmed()};
}

/// OpenCode draws a bar to the left of its prompt, and the name of the mode below the text.
AgentPrompt besideBar(const TerminalScreen &screen)
{
    constexpr QChar bar(u'┃'), foot(u'╹');
    const qsizetype column = screen.rows.value(screen.cursorRow).lastIndexOf(bar, screen.cursorColumn);
    if (column < 0)
        return {};
    const auto isInBox = [&](int row) { // the list of commands above it has a bar on both sides
        const QString line = screen.rows.value(row);
        return line.mid(column, 1) == bar && line.lastIndexOf(bar) == column;
    };
    int first = screen.cursorRow, end = screen.cursorRow;
    while (isInBox(first - 1))
        --first;
    while (isInBox(end))
        ++end;
    QStringList rows;
    for (int row = first; row < end; ++row)
        rows << screen.rows[row].mid(column + 1).trimmed();
    rows.removeAll(QString());
    if (screen.rows.value(end).mid(column, 1) != foot || rows.isEmpty() || rows.takeLast() == "Shell"_L1)
        return {};
    const QString text = rows.join(u'\n');
    return {text.startsWith("Ask anything"_L1) ? QString() : text};
}

} // namespace

std::optional<AgentPrompt> AgentPrompt::on(const TerminalScreen &screen, LiveAgentKind kind)
{
    const bool isDrawn = std::ranges::any_of(
        screen.rows, [](const QString &row) { return Text::containsAny(row, {u"──", u"┃", u"▔▔", u"╭", u"│", u"›"}); });
    if (!isDrawn) // the agent is only starting, or this is another program
        return std::nullopt;
    switch (kind) {
    case LiveAgentKind::Claude: return ofClaude(screen);
    case LiveAgentKind::Codex: return ofCodex(screen);
    case LiveAgentKind::Pi: return betweenRules(screen, u"");
    case LiveAgentKind::OpenCode: return besideBar(screen);
    default: return std::nullopt;
    }
}

bool AgentPrompt::holds(const QString &order) const
{
    // Nothing else may stand there: neither another paste nor what the user has typed since.
    static const Expression collapsed(uR"((?i)^\[past[^\[\]]*\]$)");
    return text && !text->isEmpty() && (text->contains(collapsed) || gist(order).endsWith(gist(*text)));
}

bool AgentPrompt::isBelow(const QList<SessionChatMessage> &conversation, const TerminalScreen &screen)
{
    constexpr qsizetype tellingLength = 8; // what is left of a line that the terminal broke may be too short to tell
    const auto newest = [&](bool isUsers) {
        const auto found =
            std::ranges::find(conversation.rbegin(), conversation.rend(), isUsers, &SessionChatMessage::isUser);
        return found == conversation.rend() ? QString() : found->text;
    };
    const QStringList rows = screen.rows.first(startOfCodexPrompt(screen).value_or(int(screen.rows.size())));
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

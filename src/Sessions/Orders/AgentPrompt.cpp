/*
 * Finds the prompt on a terminal's screen and compares it with an order. on() leaves the reading
 * to the agent's driver. betweenRules() reads a prompt that stands between two drawn lines, using
 * rowsBetweenRules() to find them from the cursor outwards. A result without text means that no
 * prompt was made out, while an empty text is a prompt with nothing in it.
 */
#include "Sessions/Orders/AgentPrompt.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Text.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Discovery/CLI/ShownConversation.h"

using namespace Qt::StringLiterals;
using ShownConversation::gist;

bool AgentPrompt::isRule(const QString &row)
{
    const QString line = row.trimmed();
    return line.startsWith(u"──") && line.endsWith(u'─');
}

std::optional<QStringList> AgentPrompt::rowsBetweenRules(const TerminalScreen &screen)
{
    const int last = int(screen.rows.size()) - 1;
    int above = screen.cursorRow - 1, below = screen.cursorRow + 1;
    while (above >= 0 && !isRule(screen.rows[above]))
        --above;
    while (below <= last && !isRule(screen.rows[below]))
        ++below;
    if (above < 0 || below > last)
        return std::nullopt;
    // Rules in rows 3 and 6 give mid(4, 2), which is rows 4 and 5. The cursor's own row is not
    // tested for a rule.
    return screen.rows.mid(above + 1, below - above - 1);
}

AgentPrompt AgentPrompt::betweenRules(const TerminalScreen &screen, QStringView sign)
{
    const auto rows = rowsBetweenRules(screen);
    QString text = rows ? rows->join(u'\n').trimmed() : QString();
    // Without its sign, the text is no prompt. One that starts with "!" is a line for the agent's
    // shell, and is turned away as well.
    if (!rows || (!sign.isEmpty() && !text.startsWith(sign)) || text.startsWith(u'!'))
        return {};
    return {text.sliced(sign.size()).trimmed()};
}

std::optional<AgentPrompt> AgentPrompt::on(const TerminalScreen &screen, LiveAgentKind kind)
{
    const bool isDrawn = std::ranges::any_of(
        screen.rows, [](const QString &row) { return Text::containsAny(row, {u"──", u"┃", u"▔▔", u"╭", u"│", u"›"}); });
    if (!isDrawn) // the agent is only starting, or this is another program
        return std::nullopt;
    return AgentDriver::of(kind).promptOn(screen);
}

bool AgentPrompt::holds(const QString &order) const
{
    // Nothing else may stand there: neither another paste nor what the user has typed since.
    static const Expression collapsed(uR"((?i)^\[past[^\[\]]*\]$)");
    // It is enough that the order ends with what is shown. Empty text has to be ruled out first,
    // as any string ends with an empty one.
    return text && !text->isEmpty() && (text->contains(collapsed) || gist(order).endsWith(gist(*text)));
}

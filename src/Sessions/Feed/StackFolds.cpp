/*
 * Words the rows that fold and unfold a stack: the chip for folded sub-agents, the header of a
 * workspace and the button that ends an unfolded stack. Each is built from the stack or group
 * alone; emphasis, and a chip's staleness, are left at their defaults for the caller to fill in.
 */
#include "Sessions/Feed/StackFolds.h"

#include "Sessions/Feed/SessionCard.h"

using namespace Qt::StringLiterals;

// Three sub-agents with one busy give "3 subagents · 1 live" under a parent. Without one, the name
// leads and the count is shortened to make room: "lantern · 3 subs · 1 live".
static QString chipSummary(const SessionCardStack &stack, const QString &name)
{
    const qsizetype count = stack.subagents.size();
    const qsizetype live = std::ranges::count_if(stack.subagents, &AgentSession::isBusy);
    QStringList parts;
    if (!stack.parent)
        parts << name;
    if (!stack.parent && live > 0)
        parts << u"%1 subs"_s.arg(count);
    else
        parts << (count == 1 ? u"1 subagent"_s : u"%1 subagents"_s.arg(count));
    if (live > 0)
        parts << u"%1 live"_s.arg(live);
    return parts.join(u" · ");
}

SubagentsChip SubagentsChip::of(const SessionCardStack &stack, const QString &name)
{
    QList<int> pips;
    for (const AgentSession &subagent : stack.subagents.mid(0, 5))
        pips << SessionCard::activityOf(subagent);
    // Seven sub-agents give five pips and 2 beyond them; with five or fewer the rest is 0.
    return {.stackId = stack.id,
            .summary = chipSummary(stack, name),
            .help = u"Show %1 purple subagent cards"_s.arg(stack.subagents.size()),
            .pips = pips,
            .beyondPips = int(stack.subagents.size() - pips.size()),
            .hasParent = stack.parent.has_value()};
}

WorkspaceHeader WorkspaceHeader::of(const VelmoraBotGroupingPolicy::Group &group, bool expanded)
{
    const qsizetype count = group.sessions.size();
    const QString activities = count == 1 ? u"1 activity"_s : u"%1 activities"_s.arg(count);
    QString help = u"%1 %2 Velmora Bot activities"_s.arg(expanded ? "Hide"_L1 : "Show"_L1).arg(count);
    // The path is optional: without it the help ends after the count, and the path below is empty.
    if (group.workspace.pathSubtitle)
        help += u" · "_s + *group.workspace.pathSubtitle;
    return {.stackId = group.id(),
            .title = u"Velmora Bot · "_s + group.workspace.label,
            .path = group.workspace.pathSubtitle.value_or(QString()),
            .counts = u"%1 · %2 working"_s.arg(activities).arg(group.liveCount()),
            .help = help,
            .expanded = expanded};
}

FoldButton FoldButton::of(const SessionCardStack &stack)
{
    // A workspace's button keeps an empty symbol and no parent.
    if (stack.velmoraBotGroup)
        return {.stackId = stack.id, .title = u"Hide activities"_s};
    return {.stackId = stack.id,
            .title = u"Hide subagents"_s,
            .symbol = u"chevron.up"_s,
            .hasParent = stack.parent.has_value()};
}

#include "moc_StackFolds.cpp"

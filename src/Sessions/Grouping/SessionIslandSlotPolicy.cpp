/*
 * Splits the island's cards into sections by grouping mode, and counts the stacks that these
 * sections take up. feedGroups() sorts the cards first, and the sections of each mode are built
 * from that sorted list. realCardCount() runs the same split and adds up stackCount() for each
 * section, with Velmora Bot cards counted by their own policy.
 */
#include "Sessions/Grouping/SessionIslandSlotPolicy.h"

#include "Sessions/Grouping/CLISessionGroupPolicy.h"
#include "Sessions/Grouping/ProjectSessionGroupPolicy.h"
#include "Sessions/Grouping/VelmoraBotGroupingPolicy.h"
#include "Sessions/SessionOrder.h"

#include <QSet>

using namespace Qt::StringLiterals;

/// That of the host application, so that a card stays in one section with its host.
static SessionAgentStatus effectiveStatus(const AgentSession &card, const QList<AgentSession> &cards)
{
    // The parent id is read without a test below, so isHostedByApp() must hold only for cards that
    // have one. A host that is not in the list leaves the card its own status.
    if (!card.isHostedByApp())
        return card.status;
    const auto host = std::ranges::find(cards, *card.parentSessionId, &AgentSession::id);
    return host == cards.end() ? card.status : host->status;
}

/// Sessions that wait for the user have a section above all others.
static QList<SessionGroup> groupsByStatus(const QList<AgentSession> &cards, const QSet<QString> &waitingIDs)
{
    using enum SessionAgentStatus;
    QList<SessionGroup> groups;
    QList<AgentSession> waiting;
    // Waiting cards are taken here and passed over in the loop below, so none is listed twice.
    std::ranges::copy_if(cards, std::back_inserter(waiting),
                         [&](const AgentSession &card) { return waitingIDs.contains(card.id); });
    if (!waiting.isEmpty())
        groups << SessionGroups::counted(u"Needs your input"_s, waiting);
    for (const auto &[status, header] :
         {std::pair(Running, u"Running"_s), std::pair(Processing, u"Processing"_s), std::pair(Idle, u"Idle"_s)}) {
        QList<AgentSession> members;
        for (const AgentSession &card : cards) {
            if (!waitingIDs.contains(card.id) && effectiveStatus(card, cards) == status)
                members << card;
        }
        if (!members.isEmpty())
            groups << SessionGroups::counted(header, members);
    }
    return groups;
}

static qsizetype listedStackCount(const QList<AgentSession> &cards)
{
    // Each card that is no sub-agent is one stack, and a sub-agent listed with its parent adds
    // nothing. With one parent, its sub-agent, and two orphans of the projects "App" and "app",
    // this gives 1 + 1 = 2. A sub-agent does not count as a parent, so one below it is an orphan
    // here.
    QStringList parentIDs;
    for (const AgentSession &card : cards) {
        if (!card.isSubagent())
            parentIDs << card.id;
    }
    QSet<QString> orphanStacks;
    for (const AgentSession &card : cards) {
        if (card.isSubagent() && !(card.parentSessionId && parentIDs.contains(*card.parentSessionId)))
            orphanStacks << SessionIslandSlotPolicy::orphanStackKey(card);
    }
    return parentIDs.size() + orphanStacks.size();
}

QString SessionIslandSlotPolicy::normalizedGroupingMode(const QString &mode)
{
    // Other words are passed on trimmed but otherwise unchanged, also those that feedGroups() does
    // not know.
    const QString word = mode.trimmed();
    return word.isEmpty() || word == "project"_L1 ? u"all"_s : word;
}

QList<SessionGroup> SessionIslandSlotPolicy::feedGroups(const QList<AgentSession> &cards, const QString &groupingMode,
                                                        const QSet<QString> &waitingIDs)
{
    // Without this, the last line would give one section with no cards.
    if (cards.isEmpty())
        return {};
    const QList<AgentSession> sorted = SessionOrder::newestFirstThenById(cards);
    if (groupingMode == "status"_L1)
        return groupsByStatus(sorted, waitingIDs);
    if (groupingMode == "cli"_L1) {
        // The sort key is false for a group with a waiting card, and false comes before true, so
        // these groups move to the top.
        return SessionOrder::sortedBy(CLISessionGroupPolicy::grouped(sorted), [&](const SessionGroup &group) {
            return std::ranges::none_of(group.sessions,
                                        [&](const AgentSession &card) { return waitingIDs.contains(card.id); });
        });
    }
    return {SessionGroup{.sessions = sorted}};
}

QString SessionIslandSlotPolicy::orphanStackKey(const AgentSession &card)
{
    // The project name goes before the folder. Orphans that have neither all share the stack
    // "subs".
    for (const QString &text : {card.projectName.trimmed(), card.cwd.trimmed()}) {
        if (!text.isEmpty())
            return text.toLower();
    }
    return u"subs"_s;
}

int SessionIslandSlotPolicy::stackCount(const QList<AgentSession> &section, const QList<AgentSession> &context,
                                        Clustering clustering, const QString &home)
{
    QList<AgentSession> ordinary = section;
    // Velmora Bot cards are stacked by workspace below, so they must leave the ordinary ones or
    // they would count twice. The context is handed on because a parent may stand in another
    // section.
    ordinary.removeIf([](const AgentSession &card) { return card.isVelmoraBotActivity(); });
    const qsizetype stacks = clustering == Clustering::ByProject
        ? ProjectSessionGroupPolicy::clusters(ordinary, home).size()
        : listedStackCount(ordinary);
    return int(stacks + VelmoraBotGroupingPolicy::grouped(section, context, home).size());
}

int SessionIslandSlotPolicy::realCardCount(const QList<AgentSession> &cards, const QString &groupingMode,
                                           const QString &home)
{
    int count = 0;
    // A card that stands in two sections counts in both.
    for (const SessionGroup &group : feedGroups(cards, groupingMode))
        count += stackCount(group.sessions, cards, Clustering::None, home);
    return count;
}

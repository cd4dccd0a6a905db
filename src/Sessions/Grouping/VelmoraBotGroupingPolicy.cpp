/*
 * Stacks the cards of Velmora Bot by workspace, and splits sessions into agents and local tools.
 * For stacks, grouped() indexes the context by id, climbs from each card to its topmost parent,
 * and files the card under the workspace of that parent. sections() is separate from this and
 * looks only at the source of each card.
 */
#include "Sessions/Grouping/VelmoraBotGroupingPolicy.h"

#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/SessionOrder.h"

#include <QHash>
#include <QSet>

using namespace Qt::StringLiterals;
using namespace VelmoraBotGroupingPolicy;

// The result refers to the card itself or to one behind the pointers, so both must outlive it.
static const AgentSession &topmostParent(const AgentSession &card, const QHash<QString, const AgentSession *> &parents)
{
    const AgentSession *anchor = &card;
    // Stops the climb when parents form a ring: if a has parent b and b has parent a, the climb
    // from a ends at b.
    QSet<QString> seen{card.id};
    while (anchor->parentSessionId) {
        const AgentSession *parent = parents.value(*anchor->parentSessionId);
        if (!parent || seen.contains(parent->id))
            break;
        seen << parent->id;
        anchor = parent;
    }
    return *anchor;
}

QString Group::id() const
{
    return "velmora-workspace:"_L1 + workspace.key;
}

int Group::liveCount() const
{
    return int(std::ranges::count_if(sessions, &AgentSession::isBusy));
}

int Section::liveCount() const
{
    return int(std::ranges::count_if(sessions, &AgentSession::isBusy));
}

Workspace VelmoraBotGroupingPolicy::workspace(const AgentSession &card, const QString &home)
{
    static constexpr auto unidentified = "Workspace not identified"_L1;
    const QString homeFolder = Paths::standardized(home, {});
    const QString path = Paths::standardized(card.cwd.trimmed(), homeFolder);
    // The card's id in the key gives each such card a workspace of its own, so that unknown places
    // are not merged.
    if (!path.startsWith(u'/') || card.cwd.contains(QChar::Null))
        return {.key = "unidentified:"_L1 + card.id, .label = unidentified};

    QString label = Paths::lastComponent(path);
    // The added slash lets the folder itself match, as "/x/.velmora" does, and not just what lies
    // below it.
    if (Text::containsAny(path + u'/', {u"/.velmora/", u"/.cursor/sand/"}))
        label = u"Other local activity"_s;
    else if (path == "/"_L1 || path == homeFolder || path == "/workspace"_L1)
        label = unidentified;
    return {"path:"_L1 + path, label, Paths::abbreviatingHome(path, homeFolder)};
}

QList<Group> VelmoraBotGroupingPolicy::grouped(const QList<AgentSession> &cards, const QList<AgentSession> &context,
                                               const QString &home)
{
    // The pointers lead into the context, which must not change while they are in use. Cards of
    // other agents are left out, so a climb ends below them. The first card of an id wins.
    QHash<QString, const AgentSession *> parents;
    for (const AgentSession &card : context) {
        if (card.isVelmoraBotActivity() && !parents.contains(card.id))
            parents.insert(card.id, &card);
    }
    QList<AgentSession> owned;
    std::ranges::copy_if(cards, std::back_inserter(owned), &AgentSession::isVelmoraBotActivity);

    QList<Group> groups;
    for (const AgentSession &card : SessionOrder::newestFirstThenById(std::move(owned))) {
        const Workspace place = workspace(topmostParent(card, parents), home);
        // Cards come newest first, so the groups too stand in the order of their newest card.
        const auto group = std::ranges::find(groups, place, &Group::workspace);
        if (group == groups.end())
            groups << Group{place, {card}};
        else
            group->sessions << card;
    }
    return groups;
}

QList<Section> VelmoraBotGroupingPolicy::sections(const QList<AgentSession> &cards)
{
    Section agents{Category::AgentSessions}, tools{Category::LocalTools};
    for (const AgentSession &card : SessionOrder::newestFirstThenById(cards))
        (card.source == "velmora"_L1 ? tools : agents).sessions << card;
    QList<Section> result{agents, tools};
    result.removeIf([](const Section &section) { return section.sessions.isEmpty(); });
    return result;
}

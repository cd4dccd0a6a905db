/*
 * Sorts the cards newest first, then walks the sources in order and lets belongsTo() say which
 * cards join each one. The ids of cards that joined a group are kept in a set, and what is left
 * over goes under "Other". Sources without cards give no group. The order of the sources does not
 * set that of the result, since sortGroups() arranges the groups at the end.
 */
#include "Sessions/Grouping/CLISessionGroupPolicy.h"

#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/SessionOrder.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;

struct Source
{
    QString key, label;
};

static QList<Source> sourceOrder()
{
    QList<Source> sources{{u"vessa"_s, VessaPersonality::currentName()},
                          {u"crewhall"_s, u"Crewhall"_s},
                          {u"herdr"_s, u"Herdr"_s},
                          {u"velmora"_s, u"Velmora Bot"_s},
                          {u"t3"_s, u"T3 Code"_s},
                          {u"quor"_s, u"Quor"_s}};
    for (const LiveAgentKind kind : LiveAgentKinds::supported)
        sources << Source{LiveAgentKinds::sessionSource(kind), LiveAgentKinds::displayName(kind)};
    return sources;
}

static bool matchAgentSource(const AgentSession &card, const QString &key)
{
    if (key == "vessa"_L1)
        return card.isPersonaCard();
    // A key that names no LiveAgentKind is compared with the source as plain text. So is every
    // card whose source is "quor", whatever kind fromSource() would give it.
    const auto kind = LiveAgentKinds::fromRawValue(key);
    return kind && card.source != "quor"_L1 ? LiveAgentKinds::fromSource(card.source) == *kind : card.source == key;
}

static bool belongsTo(const AgentSession &card, const QString &key)
{
    // This comes before all other tests, so that a Velmora Bot card joins no group but "velmora",
    // whatever its source or parent.
    if (card.isVelmoraBotActivity())
        return key == "velmora"_L1;
    if (key == "crewhall"_L1)
        return card.source == key || card.id == "app:crewhall"_L1 || card.parentSessionId == "app:crewhall"_L1;
    if (key == "herdr"_L1)
        return SessionHostAppPolicy::isHerdrSurface(card);
    return matchAgentSource(card, key) && !card.isHostAppCard() && !card.isHostedByApp();
}

QList<SessionGroup> CLISessionGroupPolicy::grouped(const QList<AgentSession> &cards)
{
    const QList<AgentSession> sorted = SessionOrder::newestFirst(cards);
    QList<SessionGroup> groups;
    QSet<QString> used;
    for (const auto &[key, label] : sourceOrder()) {
        QList<AgentSession> members;
        for (const AgentSession &card : sorted) {
            if (belongsTo(card, key)) {
                members << card;
                // Kept by id, not by card: if two cards share an id and one has joined a group,
                // neither goes under "Other".
                used << card.id;
            }
        }
        if (!members.isEmpty())
            groups << SessionGroups::counted(label, members);
    }

    QList<AgentSession> others;
    std::ranges::copy_if(sorted, std::back_inserter(others),
                         [&](const AgentSession &card) { return !used.contains(card.id); });
    if (!others.isEmpty())
        groups << SessionGroups::counted(u"Other"_s, others);
    return SessionGroups::sortGroups(std::move(groups));
}

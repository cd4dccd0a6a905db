#include "Sessions/Stores/SessionHistoryPolicy.h"

#include "Platform/Paths.h"
#include "Sessions/CardsById.h"
#include "Sessions/Discovery/SessionCardDeduplication.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Cards = QList<AgentSession>;

static constexpr qsizetype primaryCount = 3;
static constexpr qsizetype fewestShown = 3;
static constexpr qsizetype mostRecentHistory = 8;

static QSet<QString> idsOf(const Cards &cards)
{
    QSet<QString> ids;
    ids.reserve(cards.size());
    for (const AgentSession &card : cards)
        ids << card.id;
    return ids;
}

static Cards mergedParents(const Cards &live, const Cards &lookup)
{
    CardsById parents;
    for (const Cards &cards : {live, lookup}) {
        for (const AgentSession &card : cards) {
            const AgentSession *known = parents.find(card.id);
            if (!card.isSubagent() && !card.isPersonaCard() && (!known || card.lastActivity > known->lastActivity))
                parents.put(card);
        }
    }
    return SessionOrder::newestFirst(std::move(parents).cards());
}

/// What is shown unasked: the live parents, those of the last two days, and others if these are too few.
static Cards baseView(const Cards &parents, const QSet<QString> &liveIDs, const QDateTime &now)
{
    Cards live, recent, others;
    for (const AgentSession &card : parents) {
        const std::chrono::milliseconds age(card.lastActivity.msecsTo(now));
        if (liveIDs.contains(card.id))
            live << card;
        else if (age > 20min && age <= 48h && recent.size() < mostRecentHistory)
            recent << card;
        else if (others.size() < fewestShown)
            others << card;
    }
    const qsizetype missing = std::max<qsizetype>(0, fewestShown - live.size() - recent.size());
    return std::move(live) + recent + others.mid(0, missing);
}

static Cards withChildrenAndPersona(const Cards &visible, const Cards &live, const Cards &lookup)
{
    const QSet<QString> visibleIDs = idsOf(visible);
    CardsById result;
    for (const AgentSession &card : visible)
        result.put(card);
    for (const AgentSession &card : live) {
        if (visibleIDs.contains(card.id))
            result.put(card);
    }
    for (const Cards &cards : {live, lookup}) {
        for (const AgentSession &card : cards) {
            if (!card.parentSessionId || !visibleIDs.contains(*card.parentSessionId))
                continue;
            if (const AgentSession *known = result.find(card.id); !known || card.lastActivity >= known->lastActivity)
                result.put(card);
        }
    }
    for (const AgentSession &card : live) {
        if (card.isPersonaCard())
            result.put(card);
    }
    return std::move(result).cards();
}

SessionHistoryPolicy::Snapshot SessionHistoryPolicy::merge(const Cards &live, const Cards &lookup, int extraCount,
                                                           const QDateTime &now, const QString &home)
{
    const Cards liveCards = SessionCardDeduplication::recentCards(live, home);
    Snapshot snapshot{.liveIDs = idsOf(liveCards), .expanded = extraCount > 0};
    const Cards merged = mergedParents(liveCards, lookup);
    const Cards current = dedupeStaleParentsByProject(merged, snapshot.liveIDs, home);
    snapshot.primaryIDs = idsOf(current.mid(0, primaryCount));

    Cards shown = baseView(current, snapshot.liveIDs, now);
    const QSet<QString> baseIDs = idsOf(shown);
    for (const AgentSession &card : merged) { // paging also reaches a project's older sessions
        if (baseIDs.contains(card.id))
            continue;
        if (snapshot.shownExtraCount >= extraCount) {
            snapshot.hasMore = true;
            break;
        }
        shown << card;
        ++snapshot.shownExtraCount;
    }
    snapshot.visible = SessionOrder::newestFirst(std::move(shown));
    snapshot.cards = withChildrenAndPersona(snapshot.visible, liveCards, lookup);
    return snapshot;
}

Cards SessionHistoryPolicy::dedupeStaleParentsByProject(const Cards &cards, const QSet<QString> &liveIDs,
                                                        const QString &home)
{
    Cards kept;
    QSet<QString> projects;
    for (const AgentSession &card : cards) {
        if (liveIDs.contains(card.id)) {
            projects << projectDedupeKey(card, home);
            kept << card;
        }
    }
    for (const AgentSession &card : cards) {
        if (liveIDs.contains(card.id))
            continue;
        if (const QString project = projectDedupeKey(card, home); !projects.contains(project)) {
            projects << project;
            kept << card;
        }
    }
    return SessionOrder::newestFirst(std::move(kept));
}

QString SessionHistoryPolicy::projectDedupeKey(const AgentSession &card, const QString &home)
{
    if (card.isVelmoraBotActivity())
        return "velmora-session:"_L1 + card.id;
    const QString source = card.source.toLower();
    if (const QString name = card.projectName.trimmed(); !name.isEmpty())
        return source + "|p:"_L1 + name.toLower();
    const QString folder = Paths::standardized(card.cwd, home);
    if (folder.isEmpty())
        return source + "|id:"_L1 + card.id;
    return source + "|c:"_L1 + Paths::lastComponent(folder).toLower();
}

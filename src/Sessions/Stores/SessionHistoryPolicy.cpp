/*
 * Chooses the cards to show and counts how far the history can still be paged. `merge` joins live
 * and past cards, keeps one parent for each id, thins out old sessions by project, takes a base
 * view and adds the extra ones asked for; children and personas join at the end. The steps hand on
 * pointers into the lists that `merge` holds, so those lists must stay alive and unchanged until
 * the cards are copied into the snapshot.
 */
#include "Sessions/Stores/SessionHistoryPolicy.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/CardsById.h"
#include "Sessions/Discovery/SessionCardDeduplication.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Cards = QList<AgentSession>;
using Choice = QList<const AgentSession *>; // copying cards from step to step took most of the time

static constexpr qsizetype primaryCount = 3;
static constexpr qsizetype fewestShown = 3;
static constexpr qsizetype mostRecentHistory = 8;

static QSet<QString> idsOf(const Choice &cards)
{
    QSet<QString> ids;
    ids.reserve(cards.size());
    for (const AgentSession *card : cards)
        ids << card->id;
    return ids;
}

static Choice allOf(const Cards &cards)
{
    Choice all;
    for (const AgentSession &card : cards)
        all << &card;
    return all;
}

static Choice newestFirst(Choice cards)
{
    return SessionOrder::sortedBy(std::move(cards),
                                  [](const AgentSession *card) { return SessionOrder::staleness(*card); });
}

// Subagents and personas are left out here, and `withChildrenAndPersona` brings them back.
static Choice mergedParents(const Choice &cards)
{
    Choice parents;
    QHash<QString, qsizetype> places;
    for (const AgentSession *card : cards) {
        if (card->isSubagent() || card->isPersonaCard())
            continue;
        // `places` holds the index of each id in `parents`, so a newer copy can take over the same
        // place.
        if (const qsizetype place = places.value(card->id, -1); place < 0) {
            places.insert(card->id, parents.size());
            parents << card;
        } else if (card->lastActivity > parents[place]->lastActivity) {
            // At equal times the earlier one in the list stays; `merge` puts live cards first, so
            // they win a tie.
            parents[place] = card;
        }
    }
    return newestFirst(std::move(parents));
}

/// Of cards that come newest first, a project keeps its live ones, or else its newest.
static Choice dedupeStaleParentsByProject(Choice cards, const QSet<QString> &liveIDs, const QString &home)
{
    Choice kept;
    QSet<QString> projects;
    const auto isLive = [&](const AgentSession *card) { return liveIDs.contains(card->id); };
    // False sorts before true, so live cards come first and have claimed their projects before the
    // others are tried. A live card from 9:00 thus shuts out an ended one of the same project from
    // 10:00. Within each group the newest still comes first.
    for (const AgentSession *card : SessionOrder::sortedBy(std::move(cards), std::not_fn(isLive))) {
        const QString project = SessionHistoryPolicy::projectDedupeKey(*card, home);
        if (isLive(card) || !projects.contains(project))
            kept << card;
        projects << project;
    }
    return newestFirst(std::move(kept));
}

/// What is shown unasked: the live parents, those of the last two days, and others if these are too few.
static Choice baseView(const Choice &parents, const QSet<QString> &liveIDs, const QDateTime &now)
{
    Choice live, recent, others;
    for (const AgentSession *card : parents) {
        // A card that is not live and was active 10 minutes ago is too young for `recent` and goes
        // to `others`, as does one with a time in the future, or a ninth recent one.
        const std::chrono::milliseconds age(card->lastActivity.msecsTo(now));
        if (liveIDs.contains(card->id))
            live << card;
        else if (age > 20min && age <= 48h && recent.size() < mostRecentHistory)
            recent << card;
        else
            others << card;
    }
    // One live and one recent card leave room for 3 - 2 = 1 other; with five live ones the
    // difference is negative and counts as 0.
    const qsizetype missing = std::max<qsizetype>(0, fewestShown - live.size() - recent.size());
    return live + recent + others.mid(0, missing);
}

static Cards withChildrenAndPersona(const Choice &visible, const Choice &live, const Choice &lookup)
{
    const QSet<QString> visibleIDs = idsOf(visible);
    CardsById result(visible.size());
    for (const AgentSession *card : visible)
        result.put(*card);
    // The live copy replaces the visible one, even if the history's copy is newer.
    for (const AgentSession *card : live) {
        if (visibleIDs.contains(card->id))
            result.put(*card);
    }
    for (const AgentSession *card : live + lookup) {
        // Only direct children of visible parents come in: the set of ids was taken before any
        // child was added.
        if (!card->parentSessionId || !visibleIDs.contains(*card->parentSessionId))
            continue;
        // With `>=`, the history's copy of a child wins a tie, as it comes after the live one.
        if (const AgentSession *known = result.find(card->id); !known || card->lastActivity >= known->lastActivity)
            result.put(*card);
    }
    // Personas are shown whatever the page, but only from the live cards.
    for (const AgentSession *card : live) {
        if (card->isPersonaCard())
            result.put(*card);
    }
    return std::move(result).cards();
}

SessionHistoryPolicy::Snapshot SessionHistoryPolicy::merge(const Cards &live, const Cards &lookup, int extraCount,
                                                           const QDateTime &now, const QString &home)
{
    // This needs a name of its own, because `liveCards` points into it.
    const Cards recentLive = SessionCardDeduplication::recentCards(live, home);
    const Choice liveCards = allOf(recentLive), lookupCards = allOf(lookup);
    Snapshot snapshot{.liveIDs = idsOf(liveCards), .expanded = extraCount > 0};
    const Choice merged = mergedParents(liveCards + lookupCards);
    const Choice current = dedupeStaleParentsByProject(merged, snapshot.liveIDs, home);
    // Taken before paging, so the extra cards do not change which ones are primary.
    snapshot.primaryIDs = idsOf(current.mid(0, primaryCount));

    const Choice base = baseView(current, snapshot.liveIDs, now);
    Choice pool = merged; // paging also reaches a project's older sessions
    // Pointers are compared, not cards; this works because `base` was picked out of `merged`.
    pool.removeIf([&](const AgentSession *card) { return base.contains(card); });
    // Asking for 10 with 4 in the pool shows 4 and leaves `hasMore` false; a negative count
    // becomes 0.
    snapshot.shownExtraCount = std::clamp(extraCount, 0, int(pool.size()));
    snapshot.hasMore = snapshot.shownExtraCount < pool.size();

    const Choice visible = newestFirst(base + pool.first(snapshot.shownExtraCount));
    snapshot.visible.reserve(visible.size());
    for (const AgentSession *card : visible)
        snapshot.visible << *card;
    snapshot.cards = withChildrenAndPersona(visible, liveCards, lookupCards);
    return snapshot;
}

QString SessionHistoryPolicy::projectDedupeKey(const AgentSession &card, const QString &home)
{
    // A key with the card's own id keeps it from sharing a project with another card.
    if (card.isVelmoraBotActivity())
        return "velmora-session:"_L1 + card.id;
    const QString source = card.source.toLower();
    // The source is part of the key, so two agents in one project each keep a card. The "p:",
    // "id:" and "c:" marks keep a name from meeting an equal folder or id.
    if (const QString name = card.projectName.trimmed(); !name.isEmpty())
        return source + "|p:"_L1 + name.toLower();
    const QString folder = Paths::standardized(card.cwd, home);
    if (folder.isEmpty())
        return source + "|id:"_L1 + card.id;
    // Only the last part counts: "/a/app" and "/b/app" share a key if the source is the same.
    return source + "|c:"_L1 + Paths::lastComponent(folder).toLower();
}

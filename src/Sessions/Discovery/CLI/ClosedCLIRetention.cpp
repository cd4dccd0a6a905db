/*
 * Stores a card in its closed form while its agent still runs, so that it can be shown once a scan
 * no longer reports it. A scan first calls `remember` for its running cards, then `retained` with
 * the reported ids.
 */
#include "Sessions/Discovery/CLI/ClosedCLIRetention.h"

#include "Sessions/Discovery/ScanScope.h"
#include "Sessions/Discovery/Transcripts.h"

using namespace Qt::StringLiterals;

AgentSession ClosedCLIRetention::recentForm(AgentSession card)
{
    card.status = SessionAgentStatus::Idle;
    card.cliPid.reset();
    card.subtitle = u"recent "_s + card.sourceLabel();
    Transcripts::withdrawQuestions(card); // nobody is left to take an answer
    return card;
}

void ClosedCLIRetention::remember(const AgentSession &card, std::chrono::seconds retainFor, const QDateTime &now)
{
    // If `retainFor` is the larger at 600 s, entries closed 1200 s ago or earlier go.
    const QDateTime horizon = now.addSecs(-2 * std::max(retainFor, ScanScopes::maxAge(ScanScope::Live)).count());
    const std::lock_guard lock(m_guard);
    // A new entry has no closing time, so an agent that runs again starts afresh.
    m_entries.insert(card.id, {.session = recentForm(card)});
    m_entries.removeIf([&](const auto &entry) { return entry.value().closedAt && *entry.value().closedAt <= horizon; });
}

void ClosedCLIRetention::forget(const QString &id)
{
    const std::lock_guard lock(m_guard);
    m_entries.remove(id);
}

QList<AgentSession> ClosedCLIRetention::retained(const QSet<QString> &reportedIds, std::chrono::seconds maxAge,
                                                 const QDateTime &now,
                                                 const std::function<bool(const AgentSession &)> &isCardWorthy)
{
    // `isCardWorthy` runs under this lock and must not call back into this object.
    const std::lock_guard lock(m_guard);
    QList<AgentSession> cards;
    // The map is emptied; only what is inserted again below survives.
    for (Entry entry : std::exchange(m_entries, {})) {
        if (!reportedIds.contains(entry.session.id)) {
            entry.closedAt = entry.closedAt.value_or(now);
            if (entry.closedAt->addSecs(maxAge.count()) < now || !isCardWorthy(entry.session))
                continue;
            cards << entry.session;
        }
        m_entries.insert(entry.session.id, entry);
    }
    return cards;
}

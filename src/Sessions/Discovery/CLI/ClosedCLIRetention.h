#pragma once

#include "Sessions/AgentSession.h"

#include <QMap>
#include <QSet>

#include <chrono>
#include <functional>
#include <mutex>

/// Keeps the card of a command-line agent for a while after its process has ended. Safe from any thread.
class ClosedCLIRetention
{
public:
    /// The card as it is shown once its agent has closed.
    static AgentSession recentForm(AgentSession card);

    /// To be called for each card that a scan finds running.
    void remember(const AgentSession &card, std::chrono::seconds retainFor, const QDateTime &now);
    /// To be called for a card that goes on under another id.
    void forget(const QString &id);

    /// The remembered cards that the scan did not report. The first such call counts as the time they closed.
    QList<AgentSession> retained(const QSet<QString> &reportedIds, std::chrono::seconds maxAge, const QDateTime &now,
                                 const std::function<bool(const AgentSession &)> &isCardWorthy);

private:
    struct Entry
    {
        AgentSession session; ///< in its recent form
        std::optional<QDateTime> closedAt;
    };

    std::mutex m_guard;
    QMap<QString, Entry> m_entries;
};

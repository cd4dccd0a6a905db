#pragma once

#include "Sessions/AgentSession.h"

#include <QHash>
#include <QSet>

/// Which session "continue" means when the user names none.
namespace ContinueStackPolicy {

struct Candidate
{
    AgentSession session;
    bool isDirty = false; ///< its work tree has uncommitted changes
    bool isLive = false;

    bool operator==(const Candidate &) const = default;
};

struct Decision
{
    QStringList orderedIDs; ///< the best first
    std::optional<QString> continueID;

    bool operator==(const Decision &) const = default;
};

/// What the ranking service said.
struct DravoVerdict
{
    std::optional<QString> bestSessionID;
    double bestConfidence = 0;
    bool choseNone = false;
    std::optional<double> stackConfidence;
    QHash<QString, double> probabilities; ///< by card id
    QString error; ///< a short code; empty if the service answered

    bool operator==(const DravoVerdict &) const = default;
};

/// Sub-agents and the persona's own cards are never continued.
bool isEligible(const AgentSession &card);
QList<Candidate> candidates(const QList<AgentSession> &cards, const QSet<QString> &dirtyIDs,
                            const QSet<QString> &liveIDs);

int heuristicScore(const Candidate &candidate, const QDateTime &now, const QString &home);
QList<Candidate> heuristicRank(const QList<Candidate> &candidates, const QDateTime &now, const QString &home);
Decision heuristicDecision(const QList<Candidate> &candidates, const QDateTime &now, const QString &home);

/// The service's order if it is sure of a candidate, else the heuristic one.
Decision aggregate(const QList<Candidate> &candidates, const std::optional<DravoVerdict> &dravo, const QDateTime &now,
                   const QString &home);

/// "Please continue" is vague; "continue the api work" is not.
bool isVagueContinueQuery(const QString &query);
/// None for a request that names a session.
std::optional<AgentSession> pick(QList<AgentSession> cards, const QString &query, const Decision &decision);

} // namespace ContinueStackPolicy

/*
 * Chooses which session to go on with. Cards become candidates, which get points for status, age
 * and other signs; a DravoVerdict, if it is given and sure enough, replaces that ranking. The
 * resulting Decision goes to pick along with the user's words, and pick turns it into a card as
 * long as the query is vague. The functions keep no state between calls: the time, the home folder
 * and the sets of ids come from the caller.
 */
#include "Sessions/Continue/ContinueStackPolicy.h"

#include "Language/Phrase.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace ContinueStackPolicy;

static constexpr double leastConfidence = 0.5;

static int statusScore(SessionAgentStatus status)
{
    switch (status) {
    case SessionAgentStatus::Running: return 45;
    case SessionAgentStatus::Processing: return 40;
    case SessionAgentStatus::Idle: break;
    }
    return 0;
}

static int ageScore(std::chrono::milliseconds age)
{
    // Limits must rise, since the first one above the age wins: 4 minutes give 20, exactly 5 give
    // 12, two days or more give 0. A time in the future is a negative age and gives 20.
    static constexpr std::pair<std::chrono::minutes, int> steps[] = {{5min, 20}, {1h, 12}, {48h, 6}};
    for (const auto &[limit, score] : steps) {
        if (age < limit)
            return score;
    }
    return 0;
}

static QStringList idsOf(const QList<Candidate> &candidates)
{
    QStringList ids;
    for (const Candidate &candidate : candidates)
        ids << candidate.session.id;
    return ids;
}

static QList<Candidate> orderByDravoProbabilities(const QList<Candidate> &candidates,
                                                  const QHash<QString, double> &probabilities)
{
    return SessionOrder::sortedBy(candidates, [&](const Candidate &candidate) {
        // Negated to put the likeliest first. An id without a probability counts as 0, and equal
        // ones go by staleness.
        return std::pair(-probabilities.value(candidate.session.id), SessionOrder::staleness(candidate.session));
    });
}

static bool isSure(const DravoVerdict &verdict, const QStringList &candidateIDs)
{
    // A verdict without a stack confidence is not held back by it. The best id must be among the
    // candidates, or aggregate would look for it in vain and move a place of -1.
    return verdict.error.isEmpty() && !verdict.choseNone && verdict.bestConfidence >= leastConfidence
        && verdict.stackConfidence.value_or(1) >= leastConfidence && verdict.bestSessionID
        && candidateIDs.contains(*verdict.bestSessionID);
}

bool ContinueStackPolicy::isEligible(const AgentSession &card)
{
    return !card.isSubagent() && !card.isPersonaCard();
}

QList<Candidate> ContinueStackPolicy::candidates(const QList<AgentSession> &cards, const QSet<QString> &dirtyIDs,
                                                 const QSet<QString> &liveIDs)
{
    QList<Candidate> result;
    result.reserve(cards.size());
    for (const AgentSession &card : cards) {
        if (isEligible(card)) {
            result << Candidate{.session = card,
                                .isDirty = dirtyIDs.contains(card.id),
                                .isLive = liveIDs.contains(card.id) || card.isBusy() || card.cliPidOrZero() > 0};
        }
    }
    return result;
}

int ContinueStackPolicy::heuristicScore(const Candidate &candidate, const QDateTime &now, const QString &home)
{
    const AgentSession &card = candidate.session;
    // A running, live and dirty card active 3 minutes ago gets 45 + 25 + 30 + 20 = 120, or 80 in a
    // weak workspace.
    return statusScore(card.status) + (candidate.isLive ? 25 : 0) + (candidate.isDirty ? 30 : 0)
        + ageScore(std::chrono::milliseconds(card.lastActivity.msecsTo(now)))
        - (AgentWorkspacePolicy::isWeakWorkspace(card.cwd, home) ? 40 : 0);
}

QList<Candidate> ContinueStackPolicy::heuristicRank(const QList<Candidate> &candidates, const QDateTime &now,
                                                    const QString &home)
{
    return SessionOrder::sortedBy(candidates, [&](const Candidate &candidate) {
        // The id settles what is still equal, so the order does not hang on that of the input.
        return std::tuple(-heuristicScore(candidate, now, home), SessionOrder::staleness(candidate.session),
                          candidate.session.id);
    });
}

Decision ContinueStackPolicy::heuristicDecision(const QList<Candidate> &candidates, const QDateTime &now,
                                                const QString &home)
{
    const QStringList ids = idsOf(heuristicRank(candidates, now, home));
    return {ids, ids.isEmpty() ? std::nullopt : std::optional(ids.first())};
}

Decision ContinueStackPolicy::aggregate(const QList<Candidate> &candidates, const std::optional<DravoVerdict> &dravo,
                                        const QDateTime &now, const QString &home)
{
    const Decision heuristic = heuristicDecision(candidates, now, home);
    if (!dravo || !isSure(*dravo, heuristic.orderedIDs))
        return heuristic;
    QStringList ids = idsOf(orderByDravoProbabilities(candidates, dravo->probabilities));
    // The best id leads even if another has a higher probability.
    ids.move(ids.indexOf(*dravo->bestSessionID), 0);
    return {ids, dravo->bestSessionID};
}

bool ContinueStackPolicy::isVagueContinueQuery(const QString &query)
{
    static const Phrase verb = u"[please] {go-on} [with|the|this|that]";
    static constexpr QStringView vagueWords[] = {u"continue", u"resume", u"session", u"sessions", u"project",
                                                 u"terminal", u"it",     u"that",    u"agent",    u"cli"};
    const QString text = query.trimmed().toLower();
    // An end below zero is raised to 0, which leaves the whole text. The rest must equal one of
    // the words: "session" is vague, "session two" is not.
    const QString rest = text.sliced(std::max<qsizetype>(verb.atStart(text).end(), 0)).trimmed();
    return rest.isEmpty() || std::ranges::count(vagueWords, rest) > 0;
}

std::optional<AgentSession> ContinueStackPolicy::pick(QList<AgentSession> cards, const QString &query,
                                                      const Decision &decision)
{
    cards.removeIf(std::not_fn(isEligible));
    if (cards.isEmpty() || !isVagueContinueQuery(query))
        return {};
    QStringList preferred = decision.orderedIDs.mid(0, 1);
    if (decision.continueID)
        preferred.prepend(*decision.continueID);
    // A decision may name a card that is not in the list or that isEligible rejects; such an id is
    // passed over, and in the end the newest card is taken.
    for (const QString &id : std::as_const(preferred)) {
        if (const auto card = std::ranges::find(cards, id, &AgentSession::id); card != cards.end())
            return *card;
    }
    return SessionOrder::newest(cards);
}

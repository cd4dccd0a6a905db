/*
 * Folds the cards that share an id into one, field by field. The process cards go before the
 * transcript cards, and the joined list is walked once, so the order of the lists decides which
 * card is the base and which only adds to it.
 */
#include "Sessions/Discovery/SessionMergePolicy.h"

#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Projects/ProjectNames.h"

#include <QHash>

AgentSession SessionMergePolicy::merge(AgentSession existing, const AgentSession &discovered, const QString &home)
{
    const bool hasTranscript = !existing.transcriptPathText().isEmpty();
    // Taken before the path is filled in below. Two empty paths do not count as the same
    // transcript.
    const bool isSameTranscript = hasTranscript && existing.transcriptPath == discovered.transcriptPath;
    if (isSameTranscript || discovered.lastActivity > existing.lastActivity) {
        // A second reading of the same transcript may carry an older time, and the card must not
        // go back to it.
        existing.lastActivity = std::max(existing.lastActivity, discovered.lastActivity);
        existing.status = discovered.status;
        // A newer card from elsewhere with 2 messages does not displace a list of 5, though its
        // status is taken.
        if (isSameTranscript || discovered.recentMessages.size() >= existing.recentMessages.size())
            existing.recentMessages = discovered.recentMessages;
    }
    if (discovered.cliPid)
        existing.cliPid = discovered.cliPid;
    if (!hasTranscript)
        existing.transcriptPath = discovered.transcriptPath;
    if (!existing.gitBranch)
        existing.gitBranch = discovered.gitBranch;
    if (existing.cwd.isEmpty() || !ProjectFolders::isGenericHomeCwd(discovered.cwd, home))
        existing.cwd = discovered.cwd;
    if (!discovered.projectName.isEmpty() && ProjectNames::isWeakProjectName(existing.projectName, home))
        existing.projectName = discovered.projectName;
    return existing;
}

QList<AgentSession> SessionMergePolicy::mergeById(const QList<AgentSession> &cards, const QString &home)
{
    QList<AgentSession> merged;
    QHash<QString, qsizetype> places;
    for (const AgentSession &card : cards) {
        if (const auto place = places.constFind(card.id); place != places.cend()) {
            // The stored index stays right because `merged` only grows at its end.
            merged[*place] = merge(merged[*place], card, home);
        } else {
            places.insert(card.id, merged.size());
            merged << card;
        }
    }
    return merged;
}

QList<AgentSession> SessionMergePolicy::mergeDiscoveredSessions(const QList<AgentSession> &live,
                                                                const QList<AgentSession> &disk, const QString &home)
{
    QList<AgentSession> cards;
    for (const AgentSession &card : live) {
        // Live cards are replaced, not merged: A1, B, A2 become B, A2.
        cards.removeIf([&](const AgentSession &earlier) { return earlier.id == card.id; });
        cards << card;
    }
    return mergeById(cards + disk, home);
}

/*
 * Ranks the sessions that can be continued, in up to three passes that each replace the result of
 * the one before. The first runs at once with the uncommitted changes git last reported, the
 * second in the background with a fresh answer from git, and the third asks the ranking service if
 * there is a key for it. All of them end in applyContinueStackDecision, which fills the store and
 * the published properties. One stop token covers the second and third pass, so that a newer call
 * can drop their results.
 */
#include "App/Sessions/SessionsState.h"

#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Sessions/Continue/ContinueStackStore.h"
#include "Sessions/Continue/DravoKeystepClient.h"
#include "Sessions/Projects/GitDirtyReader.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"
#include "Voice/Credentials/QuennetKeyStore.h"

using ContinueStackPolicy::Candidate;
using ContinueStackPolicy::Decision;
using ContinueStackPolicy::DravoVerdict;

namespace {

constexpr qsizetype primaryCount = 3;

/// A ranking that knows of uncommitted changes. It takes git and the disk.
struct InformedPass
{
    QSet<QString> dirtyIDs;
    QList<Candidate> candidates;
    Decision decision;
    QString rankingKey;
};

Decision heuristicDecision(const QList<Candidate> &candidates)
{
    const Platform &platform = Platform::current();
    return ContinueStackPolicy::heuristicDecision(candidates, platform.clock->now(), platform.folders.home);
}

// Runs in the background and gets by value all it needs of the state. The key is read here as
// well, and an empty one means that no service is asked.
InformedPass informedPass(const QList<AgentSession> &cards, const QSet<QString> &liveIDs, const std::stop_token &stop)
{
    const Platform &platform = Platform::current();
    const QSet<QString> dirtyIDs =
        GitDirtyReader::shared().dirtyIDs(cards, platform.clock->now(), platform.folders.home, stop);
    const QList<Candidate> candidates = ContinueStackPolicy::candidates(cards, dirtyIDs, liveIDs);
    return {dirtyIDs, candidates, heuristicDecision(candidates), QuennetKeyStore::apiKey().value_or(QString())};
}

} // namespace

void SessionsState::refreshContinueStack(QList<AgentSession> cards)
{
    const SessionIslandPrefs::Snapshot prefs = SessionIslandPrefs::shared().snapshot();
    // Hidden cards go before the ranking, so that they can't take a primary place.
    cards = SessionIslandPrefsPolicy::visibleSessions(cards, prefs.hiddenIds, prefs.hiddenProjects);
    cards.removeIf(std::not_fn(ContinueStackPolicy::isEligible));
    QSet<QString> liveIDs;
    for (const AgentSession &card : std::as_const(cards)) {
        // Asked here, not in the background, since sessionIsLive reads members that a new listing
        // replaces.
        if (sessionIsLive(card))
            liveIDs << card.id;
    }
    // Without git's last answer, the primary cards would flicker with every new list.
    applyContinueStackDecision(heuristicDecision(ContinueStackPolicy::candidates(cards, m_dirtyIDs, liveIDs)));

    // A late answer about an older list could pick a session that is gone.
    const std::stop_token stop = m_continueStackPass.renew();
    Background::run(
        this, [cards, liveIDs, stop] { return informedPass(cards, liveIDs, stop); },
        [this, stop](const InformedPass &pass) {
            if (stop.stop_requested())
                return;
            // Kept for the first pass of the next call. An outdated pass returns above and leaves
            // it alone.
            m_dirtyIDs = pass.dirtyIDs;
            applyContinueStackDecision(pass.decision);
            if (!pass.rankingKey.isEmpty())
                rankContinueStack(pass.candidates, pass.rankingKey, stop);
        });
}

void SessionsState::rankContinueStack(const QList<Candidate> &candidates, const QString &apiKey,
                                      const std::stop_token &stop)
{
    QCoro::connect(DravoKeystepClient::evaluate(candidates, apiKey, stop), this,
                   [this, candidates, stop](const DravoVerdict &verdict) {
                       // The list may have changed while the service was asked.
                       if (stop.stop_requested())
                           return;
                       const Platform &platform = Platform::current();
                       applyContinueStackDecision(ContinueStackPolicy::aggregate(
                           candidates, verdict, platform.clock->now(), platform.folders.home));
                   });
}

void SessionsState::applyContinueStackDecision(const Decision &decision)
{
    ContinueStackStore::shared().setDecision(decision);
    // Setting only what differs spares the listeners a signal for an unchanged ranking.
    if (decision.orderedIDs != continueStackOrderedIDs())
        setContinueStackOrderedIDs(decision.orderedIDs);
    if (decision.continueID != continueStackPickID())
        setContinueStackPickID(decision.continueID);
    const QStringList best = decision.orderedIDs.mid(0, primaryCount);
    // Compared as sets, so a new order within the first three changes nothing here: a, b, c and b,
    // a, c are the same primaries. An empty ranking leaves the former ones in place.
    if (const QSet<QString> primary(best.begin(), best.end()); !best.isEmpty() && primary != primarySessionIDs())
        setPrimarySessionIDs(primary);
}

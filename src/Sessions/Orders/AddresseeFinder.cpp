/*
 * Finds the agents that an order is for, and how certain that is. `whoIsCalled` reads the resolved
 * query and tries in turn a plain "go on", the cards that match, folders on disk and a new agent.
 * `find` then holds a sure result against the user's own words in `voice`, and lowers the
 * certainty if these name a different project. Sure goes with exactly one recipient; with Unsure
 * or Unknown the recipients are candidates, and there may be none.
 */
#include "Sessions/Orders/AddresseeFinder.h"

#include "Language/Phrase.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Questions/SessionQuery.h"
#include "Sessions/Questions/SessionVoiceControlMatching.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;
using namespace AgentWorkspacePolicy;
using SessionVoiceControl::hasEnded;
using enum OrderAddressee::Certainty;
using Work = ContinueSessionWork;
using Cards = QList<AgentSession>;

namespace {

// Limits the candidates listed when the agent that was called has ended.
constexpr qsizetype mostEnded = 5;

// "New codex in lantern".
const Phrase newOne = u"[a|an] ({another}|{fresh}) [{whom}]";
const Phrase goingOn = u"[please] {go-on}";

/// The cards that pass the test; all of them if none does.
template<typename Test>
Cards preferred(const Cards &cards, Test test)
{
    Cards kept = cards;
    kept.removeIf(std::not_fn(test));
    return kept.isEmpty() ? cards : kept;
}

/// Unlike "claude -p", which only prints its answer.
bool takesKeys(const AgentSession &card)
{
    // Only NotReady speaks against a card; in any other state it passes.
    return Platform::current().terminals->listening({card.cliPidOrZero()}) != Listening::NotReady;
}

// Both names are joined without gaps, so the words "lantern docs" fit a folder whose name splits
// into the same two words. Without words nothing is called so, which matters for queries that name
// no place.
bool isCalled(const QString &folder, const QStringList &name)
{
    return !name.isEmpty()
        && SessionQuery::wordsOf(Paths::lastComponent(folder)).join(QString()) == name.join(QString());
}

/// The folder whose path stands in the query, or that is called `name`: if there are several, one where an agent works.
std::optional<QString> folderOnDisk(const QString &query, const QStringList &name, const Cards &cards,
                                    const QString &home)
{
    // Once there is a slash, the words are not tried as a name: a path that doesn't exist gives
    // nothing, not some folder that is called alike.
    if (query.contains(u'/')) {
        const auto whole = directoryAtEnd(query, home);
        return whole ? whole : firstExistingDirectory(query, home);
    }
    if (const auto project = projectOfAgent(name.join(u' '), cards, home))
        return project;
    return folderInUsualPlaces(name.join(u' '), home);
}

// One card is Sure; several, and also none, are Unsure.
OrderAddressee ofAgents(const Cards &cards)
{
    OrderAddressee found{cards.size() == 1 ? Sure : Unsure, {}};
    for (const AgentSession &card : cards)
        found.recipients << OrderRecipient{card, LiveAgentKinds::fromSource(card.source), card.cwd};
    return found;
}

/// If the user names no kind of agent, the new one is of the kind that has last worked in the folder.
OrderAddressee newAgentsIn(QStringList folders, const OrderRecipient &wanted, const Cards &sessions,
                           const QString &home)
{
    folders.removeDuplicates();
    OrderAddressee found;
    for (const QString &folder : std::as_const(folders)) {
        const Cards latest = SessionOrder::newestFirst(sessions);
        // The cards are sorted newest first, so the first hit is the agent that last worked there.
        // Its folder is standardized before the comparison, so `folder` has to be in that form to
        // match.
        const auto former = std::ranges::find_if(latest, [&](const AgentSession &card) {
            return ContinueStackPolicy::isEligible(card) && Paths::standardized(card.cwd, home) == folder;
        });
        OrderRecipient agent = wanted;
        agent.folder = folder;
        // `Other` means that no kind was named. If nobody has worked in the folder either, it
        // stays `Other`, and the result can't be Sure.
        if (wanted.kind == LiveAgentKind::Other && former != latest.end())
            agent.kind = LiveAgentKinds::fromSource(former->source);
        found.recipients << agent;
    }
    // An agent can be started without asking only if there is one folder and a known kind. No
    // folders give an Unsure result without recipients.
    const bool canStart = found.recipients.size() == 1 && found.recipients[0].kind != LiveAgentKind::Other;
    found.certainty = canStart ? Sure : Unsure;
    return found;
}

/// Where the user's words name the project of an agent, by the folder in which that works.
using NamedProjects = QMultiMap<QString, SessionQuery::Span>;

// Collects the spans of `words` that name a card's folder, a subfolder it works in or its project.
// A folder may have several spans, and a span may stand under several folders.
NamedProjects projectsNamedIn(const SessionQuery &words, const Cards &sessions, const QString &home)
{
    NamedProjects named;
    for (const AgentSession &card : sessions) {
        if (!ContinueStackPolicy::isEligible(card) || isWeakWorkspace(card.cwd, home))
            continue;
        QStringList names{Paths::lastComponent(card.cwd)};
        names << SessionVoiceControl::namesOfSubfolder(card);
        // The project's own name counts for a card in a subfolder only if no session works in the
        // project folder itself. Otherwise "lantern" would mean both of them.
        if (!CardDetails::subfolder(card).isEmpty()
            && std::ranges::find(sessions, card.projectFolder, &AgentSession::cwd) == sessions.end())
            names << Paths::lastComponent(card.projectFolder);
        for (const QString &name : std::as_const(names)) {
            for (const SessionQuery::Span span : words.findName(SessionQuery::wordsOf(name)))
                named.insert(Paths::standardized(card.cwd, home), span);
        }
    }
    return named;
}

/// "Push the lantern docs" is for "lantern-docs", also beside a "lantern".
bool isPartOfLongerName(SessionQuery::Span span, const NamedProjects &named)
{
    // The span asked about is itself in the map, so this relies on `encloses` not holding between
    // a span and itself.
    return std::ranges::any_of(named, [span](SessionQuery::Span other) { return other.encloses(span); });
}

/// Unlike a branch or a topic, which agents in several projects may have.
bool isProjectNamed(const QString &folder, const QStringList &words, const Cards &sessions, const QString &home)
{
    const auto isThere = [&](const AgentSession &card) { return Paths::standardized(card.cwd, home) == folder; };
    return isCalled(folder, words)
        || std::ranges::any_of(SessionVoiceControl::mentionedIn(words.join(u' '), sessions), isThere);
}

/// "Codex in lantern" for "new codex in lantern".
QString whoIn(const QString &query)
{
    // For a query that asks for a new agent and says no more, the result is empty.
    const Phrase::Match another = newOne.whole(query);
    return another ? another.words("whom"_L1) : query.trimmed();
}

OrderAddressee whoIsCalled(const Work &work, const ContinueStackPolicy::Decision &stack, const QString &home)
{
    // Must be taken from the full query, since `whoIn` removes the words that ask for a new agent.
    const bool another = bool(newOne.whole(work.resolvedQuery));
    const QString query = whoIn(work.resolvedQuery);
    const SessionQuery words(query);
    const OrderRecipient newAgent{.kind = words.kind(), .isAnother = another};
    const QStringList place = words.otherWords();

    // `all` serves to find folders, former agents and cards to offer, `running` to stand in when
    // nobody is named.
    Cards all = work.sessions, running;
    all.removeIf(
        [](const AgentSession &card) { return !ContinueStackPolicy::isEligible(card) || card.isHostAppCard(); });
    std::ranges::copy_if(all, std::back_inserter(running), std::not_fn(hasEnded));

    const bool namesNobody =
        (place.isEmpty() && !words.namesAgent()) || ContinueStackPolicy::isVagueContinueQuery(query);
    // A new agent has nothing to go on with, so `another` rules this out. Ended cards are
    // considered only if none is running.
    if (namesNobody && !another
        && (goingOn.atStart(query) || ContinueStackPolicy::isVagueContinueQuery(work.message))) {
        if (const auto next = ContinueStackPolicy::pick(running.isEmpty() ? all : running, query, stack))
            return ofAgents({*next});
    }

    // If nobody is named, the running agents are the candidates, so a single one can be found
    // without being named.
    Cards named = namesNobody ? running : SessionVoiceControl::addressees(query, work.sessions);
    const auto isAtPlace = [&](const AgentSession &card) {
        return isCalled(card.cwd, place) || isCalled(card.projectFolder, place);
    };
    // "Lantern" matches "lantern-docs" for want of a better card, but means a project "lantern" where there is one.
    if (std::ranges::none_of(named, isAtPlace)) {
        // A folder wins at once if no card matched. Against matching cards it has to bear exactly
        // the name that was said and be the root of its own project, so a subfolder that is called
        // alike doesn't take the order from them.
        const auto folder = folderOnDisk(query, place, all, home);
        if (folder
            && (named.isEmpty()
                || (isCalled(*folder, place) && ProjectFolders::nearestProjectRoot(*folder, home) == folder)))
            return newAgentsIn({*folder}, newAgent, all, home);
    }
    // Searches again by the place alone. This may find agents of the wrong kind, whose folders are
    // then used for a new one.
    if (named.isEmpty() && !place.isEmpty()) // "codex in lantern", where a Claude works
        named = SessionVoiceControl::addressees(place.join(u' '), work.sessions);
    // For "codex in lantern", where a Claude works, this is true and a Codex is to be started in
    // that folder. With no cards it is false.
    const bool isOfOtherKind =
        !std::ranges::all_of(named, [&](const AgentSession &card) { return words.allowsAgentOf(card); });
    // A path that led to no card and no folder ends in a result without recipients, not in a list
    // of the running agents.
    const bool isNowhere = named.isEmpty() && query.contains(u'/');
    if (another || isOfOtherKind || isNowhere) {
        QStringList folders;
        for (const AgentSession &card : std::as_const(named))
            folders << Paths::standardized(card.cwd, home);
        return newAgentsIn(folders, newAgent, all, home);
    }
    if (named.isEmpty()) {
        // The running agents are listed for a choice. The certainty has to be overwritten, because
        // a single one would come out as Sure though nobody was recognized.
        OrderAddressee nobody = ofAgents(running);
        nobody.certainty = Unknown;
        return nobody;
    }
    // Called by its kind alone, an ended agent may not be the one that is meant. A place or the
    // card's id would settle it; without these the newest visible cards that the words allow are
    // offered.
    if (hasEnded(named[0]) && place.isEmpty() && !query.contains(named[0].shortId(), Qt::CaseInsensitive)) {
        all.removeIf(
            [&](const AgentSession &card) { return !words.allowsAgentOf(card) || !work.visibleIds.contains(card.id); });
        OrderAddressee over = ofAgents(SessionOrder::newestFirst(all).mid(0, mostEnded));
        // Set even if one card is left, as the user should not get an ended agent unasked.
        over.certainty = Unsure;
        return over;
    }
    // Hidden cards count only if none of those named is visible.
    named = preferred(named, [&](const AgentSession &card) { return work.visibleIds.contains(card.id); });
    // To stop, the busy agents come first, and whether they take keys doesn't matter.
    if (work.isStop)
        return ofAgents(preferred(named, std::mem_fn(&AgentSession::isBusy)));
    // Of two agents in one folder, one of which isn't ready for keys, the other is Sure. To open
    // the folder either will do, so they aren't narrowed down.
    return ofAgents(work.openFolderOnly ? named : preferred(named, takesKeys));
}

} // namespace

OrderAddressee AddresseeFinder::find(const Work &work, const ContinueStackPolicy::Decision &stack, const QString &home)
{
    OrderAddressee found = whoIsCalled(work, stack, home);
    const SessionQuery voice(work.voice);
    // Looked up in what the user said, not in the resolved query, so that the two can be compared.
    const NamedProjects named = projectsNamedIn(voice, work.sessions, home);
    const auto isWhole = [&named](SessionQuery::Span span) { return !isPartOfLongerName(span, named); };
    // With an id, a path or a project the brain has chosen: one sentence may have orders for several agents.
    const auto isChosen = [&](const OrderRecipient &one) {
        const QString folder = Paths::standardized(one.folder, home);
        const QStringList place = SessionQuery(whoIn(work.resolvedQuery)).otherWords();
        // Empty if the user didn't say the project, in which case the choice stands. If it was
        // said, one mention must be more than a part of a longer name: "lantern" isn't taken as
        // chosen where the voice has just "lantern docs" and such a project exists.
        const QList<SessionQuery::Span> said = named.values(folder) + voice.findName(place);
        return work.resolvedQuery.contains(u'/')
            || (one.agent && work.resolvedQuery.contains(one.agent->shortId(), Qt::CaseInsensitive))
            || (isProjectNamed(folder, place, work.sessions, home)
                && (said.isEmpty() || std::ranges::any_of(said, isWhole)));
    };
    // The certainty has to be tested first, as only a Sure result is bound to have a first
    // recipient.
    if (found.certainty != Sure || isChosen(found.recipients[0]))
        return found;
    QStringList said;
    for (const auto &[folder, span] : named.asKeyValueRange()) {
        if (isWhole(span))
            said << folder;
    }
    // The result stands if the voice names no project, or names that of the recipient among
    // others.
    if (said.isEmpty() || said.contains(Paths::standardized(found.recipients[0].folder, home)))
        return found;
    // If the query led to an agent in "harbor" but the voice says "lantern", the one in "harbor"
    // stays first and the eligible agents in "lantern" are added behind it.
    found.certainty = Unsure;
    for (const AgentSession &card : work.sessions) {
        if (ContinueStackPolicy::isEligible(card) && said.contains(Paths::standardized(card.cwd, home)))
            found.recipients << OrderRecipient{card, LiveAgentKinds::fromSource(card.source), card.cwd};
    }
    return found;
}

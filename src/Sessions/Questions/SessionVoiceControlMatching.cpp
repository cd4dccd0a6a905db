/*
 * Finds the cards that a query means and sorts them. The query is tried as an id, then as a
 * folder, then as names, and the first of these that applies decides. For names, namesOf lists
 * what a card may be called, SessionQuery finds where those names stand, and byWholeName weighs
 * the words left over. match goes through these steps with all names; mentionedIn uses only names
 * of places and settles for less if the strict steps find nothing.
 */
#include "Sessions/Questions/SessionVoiceControlMatching.h"

#include "Language/Spelling.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/OutsideText.h"
#include "Sessions/CardDetails.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/Questions/SessionQuery.h"
#include "Sessions/Questions/SessionVoiceControl.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

using namespace Qt::StringLiterals;
using SessionVoiceControl::CustomTitles;

namespace {

using Cards = QList<AgentSession>;

template<typename Test>
Cards those(const Cards &cards, Test test)
{
    Cards found;
    std::ranges::copy_if(cards, std::back_inserter(found), test);
    return found;
}

bool isSecondary(const AgentSession &card)
{
    return card.isSubagent() || card.isPersonaCard();
}

// The key is compared from left to right and false goes before true, so each field only decides
// between cards that are equal in those before it. Staleness comes last: a fresh sub-agent still
// stands behind an older main session.
Cards bestFirst(Cards cards, const QString &query)
{
    // Both sides are joined without blanks, so "seed list" equals a project "seedlist". The whole
    // query must be the name for this to count.
    const QString spoken = SessionQuery::wordsOf(query).join(QString());
    return SessionOrder::sortedBy(std::move(cards), [&](const AgentSession &card) {
        // A card that is still busy doesn't count as ended here.
        const bool hasEnded = SessionVoiceControl::hasEnded(card) && !card.isBusy();
        const bool isNamed =
            SessionQuery::wordsOf(SessionVoiceControl::friendlyProject(card.projectName)).join(QString()) == spoken;
        return std::tuple(card.id.compare(query, Qt::CaseInsensitive) != 0, isSecondary(card), card.isHostAppCard(),
                          hasEnded, !isNamed, SessionOrder::staleness(card));
    });
}

/// None if the query holds no id; an empty list for the id of a card that is gone.
std::optional<Cards> byId(const QString &query, const Cards &cards)
{
    const QStringList pieces = Spelling::possibleIds(query);
    Cards found = those(cards, [&](const AgentSession &card) {
        const QString id = card.id.toLower();
        // An id with a colon may stand anywhere in the query; one without must be the whole query.
        return query == id || (id.contains(u':') && pieces.contains(id));
    });
    // An empty list is returned for a query in the form of an id, so that found doesn't go on to
    // look for it among the names.
    if (!found.isEmpty() || Spelling::isSessionId(query))
        return found;

    for (const QString &piece : pieces) {
        // Without a digit, a word such as "terminal" would be taken for the beginning of an id.
        // The piece is compared with what follows the last colon of the card's id.
        if (piece.size() >= 8 && std::ranges::any_of(piece, [](QChar unit) { return unit.isDigit(); }))
            found << those(cards, [&piece](const AgentSession &card) {
                return card.id.section(u':', -1).startsWith(piece, Qt::CaseInsensitive);
            });
    }
    return found.isEmpty() ? std::nullopt : std::optional(found);
}

/// "codex in ~/code/lantern". None if the query holds no path.
std::optional<Cards> byFolder(const QString &query, const Cards &cards)
{
    const auto path = Spelling::pathAtEnd(query);
    if (!path)
        return {};
    // Of the words before the path, only the agent matters; the others are ignored.
    const SessionQuery before(path->before);
    return those(cards, [&](const AgentSession &card) {
        // In lower case because found has already put the query in lower case.
        const QString cwd = Paths::standardized(card.cwd, {}).toLower();
        return (path->isBelowHome ? cwd.endsWith(path->folder) : cwd == path->folder) && before.allowsAgentOf(card);
    });
}

/// A branch or the agent's own title is a name in a query. In the user's words, "main" and "fix the login test" are not.
enum class Names { OfPlaces, All };

struct Name
{
    QStringList words;
    bool isPlace = true; ///< else it says something of the work there
};

QList<Name> namesOf(const AgentSession &card, const CustomTitles &titles, Names wanted)
{
    QList<Name> names;
    const auto add = [&names](const QString &spelling, bool isPlace = true) {
        const QStringList words = SessionQuery::wordsOf(spelling);
        // The first entry for the same words stays. Places are added before the branch and the
        // subtitle, so a branch called like its project doesn't stop that name from being a place.
        if (!words.isEmpty() && std::ranges::find(names, words, &Name::words) == names.end())
            names << Name{words, isPlace};
    };
    // The user says "api" also for what is listed as "api (acme)". A work tree doesn't go by its repository's name.
    const QString project = card.gitIsWorktree ? QString() : Paths::lastComponent(card.projectFolder);
    for (const QString &name :
         {SessionIslandPrefsPolicy::customTitle(card, titles), card.projectName,
          SessionVoiceControl::friendlyProject(card.projectName), Paths::lastComponent(card.cwd), project})
        add(name);
    for (const QString &name : SessionVoiceControl::namesOfSubfolder(card))
        add(name);
    if (wanted == Names::All) {
        // For a card in "code/lantern" this adds "code lantern", which tells it from a "lantern"
        // elsewhere.
        add(Paths::lastComponent(Paths::parent(card.cwd)) + u' ' + Paths::lastComponent(card.cwd));
        add(card.gitBranchText(), false);
        add(card.subtitleText(), false);
    }
    return names;
}

struct Named
{
    AgentSession card;
    SessionQuery::Span span;
    bool isPlace = true;
};

/// The cards whose whole name is in the query. "lantern api" is not also "lantern".
QList<Named> namedInFull(const SessionQuery &query, const Cards &cards, const CustomTitles &titles, Names wanted)
{
    QList<Named> all;
    for (const AgentSession &card : cards) {
        for (const auto &[words, isPlace] : namesOf(card, titles, wanted)) {
            for (const SessionQuery::Span span : query.findName(words))
                all << Named{card, span, isPlace};
        }
    }
    // The test reads the full list while entries are removed, so it needs a copy. encloses asks
    // for a longer span: "lantern api" at 0 to 2 removes "lantern" at 0 to 1, while two cards of
    // the same name both stay.
    QList<Named> longest = all;
    longest.removeIf([&all](const Named &one) {
        return std::ranges::any_of(all, [&one](const Named &other) { return other.span.encloses(one.span); });
    });
    return longest;
}

// True if nothing is wanted, so a query that is just a name counts as fully described in
// byWholeName.
bool holdsAll(const QStringList &words, const QStringList &wanted)
{
    return std::ranges::all_of(wanted, [&words](const QString &word) { return words.contains(word); });
}

Cards byWholeName(const SessionQuery &query, const QList<Named> &named)
{
    Cards described; // every word of the query fits
    Cards addressed; // the name stands in a longer sentence
    for (const auto &[card, span, isPlace] : named) {
        // With the name blanked out, its own words can neither count as the agent nor be asked of
        // the card's details.
        const SessionQuery rest = query.without(span);
        if (!rest.allowsAgentOf(card))
            continue;
        const QStringList details = SessionQuery::wordsOf(
            QStringList{card.gitBranchText(), card.modelText(), card.subtitleText(), card.projectName, card.cwd}.join(
                u' '));
        // For "herdr lantern login" the word "login" is left over. A card in lantern on the branch
        // "fix-login" holds it and is described; another card there could only be addressed.
        Cards &list = holdsAll(details, rest.otherWords()) ? described : addressed;
        // A described card needs no more, but an addressed one must be named by a place to which
        // the sentence points. A card may come up once for each of its names, hence the check for
        // duplicates.
        if ((&list == &described || (isPlace && query.pointsAt(span))) && !list.contains(card))
            list << card;
    }
    // "Run the tests in lantern" is for lantern, also if there is a project "tests" whose topic is lanterns.
    const auto isPointedAt = [&](const AgentSession &card) {
        return std::ranges::any_of(
            named, [&](const Named &one) { return one.card.id == card.id && query.pointsAt(one.span); });
    };
    // In that example, pointsAt refuses "tests" because "in lantern" comes later, so the addressed
    // card in lantern wins over a described one in "tests".
    return addressed.isEmpty() || std::ranges::any_of(described, isPointedAt) ? described : addressed;
}

Cards byWords(const SessionQuery &query, const Cards &cards, const CustomTitles &titles, Names wanted)
{
    // Once a whole name is found, only its cards are considered, even if none of them fits. "Herdr
    // in lantern" therefore doesn't fall back to herdr elsewhere.
    if (const QList<Named> named = namedInFull(query, cards, titles, wanted); !named.isEmpty())
        return byWholeName(query, named);
    const QStringList words = query.otherWords();
    if (words.isEmpty() && !query.namesAgent())
        return {};
    return those(cards, [&](const AgentSession &card) {
        // One name must hold all the words; they can't be gathered from two names of the card.
        const auto holdsWords = [&words](const Name &name) { return holdsAll(name.words, words); };
        return query.allowsAgentOf(card)
            && (words.isEmpty() || std::ranges::any_of(namesOf(card, titles, wanted), holdsWords));
    });
}

Cards found(const QString &query, const Cards &sessions, const CustomTitles &titles, Names wanted)
{
    const QString text = query.trimmed().toLower();
    if (text.isEmpty())
        return {};
    std::optional<Cards> found = byId(text, sessions);
    if (!found)
        found = byFolder(text, sessions);
    // An empty list is an answer too and ends the search; only a missing one leads to the next
    // step.
    if (found)
        return bestFirst(*found, text);
    Cards named = byWords(SessionQuery(text), sessions, titles, wanted);
    if (named.isEmpty()) // a short id may also be a word, and then the word goes first
        named = those(sessions, [&text](const AgentSession &card) { return card.shortId().toLower() == text; });
    return bestFirst(named, text);
}

} // namespace

QStringList SessionVoiceControl::namesOfSubfolder(const AgentSession &card)
{
    const QString subfolder = CardDetails::subfolder(card), project = Paths::lastComponent(card.projectFolder);
    // Otherwise the project alone would be added as a name, which namesOf leaves out for work
    // trees.
    if (subfolder.isEmpty())
        return {};
    return {subfolder, project + u' ' + subfolder, project + u' ' + Paths::lastComponent(subfolder)};
}

CustomTitles SessionVoiceControl::currentCustomTitles()
{
    return SessionIslandPrefs::shared().snapshot().customTitles;
}

QString SessionVoiceControl::spokenName(const AgentSession &card, const CustomTitles &titles)
{
    const QString title = OutsideText::oneLine(SessionIslandPrefsPolicy::customTitle(card, titles));
    // friendlyProject has a text for an empty name, so there is something to say for every card.
    return title.isEmpty() ? friendlyProject(card.projectName) : title;
}

QList<AgentSession> SessionVoiceControl::match(const QString &query, const QList<AgentSession> &sessions,
                                               const CustomTitles &titles)
{
    return found(query, sessions, titles, Names::All);
}

QList<AgentSession> SessionVoiceControl::rankMatches(QList<AgentSession> matches, const QString &query)
{
    // If all cards are secondary they stay, so a list that wasn't empty never becomes empty here.
    if (!std::ranges::all_of(matches, isSecondary))
        matches.removeIf(isSecondary);
    return bestFirst(std::move(matches), query.trimmed());
}

QList<AgentSession> SessionVoiceControl::mentionedIn(const QString &text, const QList<AgentSession> &sessions,
                                                     const CustomTitles &titles)
{
    if (const Cards exact = ::found(text, sessions, titles, Names::OfPlaces); !exact.isEmpty())
        return exact;
    const SessionQuery query(text);
    const QList<Named> named = namedInFull(query, sessions, titles, Names::OfPlaces);
    // Here a name counts wherever it stands, without pointsAt. If there is none, naming an agent
    // lets all cards through to the next filter, and naming nothing lets none through.
    Cards found = those(sessions, [&](const AgentSession &card) {
        return named.isEmpty()
            ? query.namesAgent()
            : std::ranges::any_of(named, [&card](const Named &one) { return one.card.id == card.id; });
    });
    const Cards ofAgent = those(found, [&query](const AgentSession &card) { return query.allowsAgentOf(card); });
    // If no card of the named projects belongs to the agent, the agent is ignored: "herdr in
    // lantern" then gives the cards in lantern, where match gives none. Without a project, the
    // agent must fit.
    return bestFirst(ofAgent.isEmpty() && !named.isEmpty() ? found : ofAgent, text);
}

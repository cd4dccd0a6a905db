#include "Sessions/Orders/AddresseeFinder.h"

#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Questions/SessionVoiceControlMatching.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;
using namespace AgentWorkspacePolicy;
using SessionVoiceControl::addressees;
using SessionVoiceControl::hasEnded;
using enum OrderAddressee::Certainty;

namespace {

const Phrase newOne[] = {u"({another}|{fresh}) ({agent}|agent|session|one)"};

constexpr qsizetype mostEnded = 5;

const Phrase goingOn = u"[please] {go-on}";

// "Tell the gemini in mill to go on". "The one", "the session" and whatever else may be any agent are no names.
const Phrase toldByName =
    u"(tell|ask|sag|frag[e]|bitte) [the|my|our|dem|den|der] "
    "!(ai|assistant|assistent[en]|bot|coder|guy|helper|instance|model|pane|shell|worker) {who:1} (in|at)";

/// What the query says beside the kind of agent.
QStringList placeWords(const QString &query)
{
    QStringList words = SessionQuery(query).otherWords();
    words.removeIf([](const QString &word) { return word == "new"_L1 || word == "fresh"_L1 || word == "second"_L1; });
    return ContinueStackPolicy::isVagueContinueQuery(query) ? QStringList() : words;
}

bool isNamedById(const AgentSession &card, const QString &query)
{
    return query.contains(card.shortId(), Qt::CaseInsensitive);
}

/// Those that pass, unless none would be left.
template<typename Test>
QList<AgentSession> preferred(const QList<AgentSession> &cards, Test test)
{
    QList<AgentSession> kept = cards;
    kept.removeIf(std::not_fn(test));
    return kept.isEmpty() ? cards : kept;
}

/// By its path or its whole name: "ant" is in "lantern", but no agent is started there for that.
std::optional<QString> folderOnDisk(const QString &query, const QStringList &place, const QString &home)
{
    if (query.contains(u'/')) {
        const auto whole = directoryAtEnd(query, home);
        return whole ? whole : firstExistingDirectory(query, home);
    }
    for (const QString &text : {place.join(u' '), query}) {
        auto folder = resolveWorkspacePathBlocking({text}, {}, home);
        if (folder && !SessionQuery(query).findName(SessionQuery::wordsOf(Paths::lastComponent(*folder))).isEmpty())
            return folder;
    }
    return std::nullopt;
}

OrderAddressee ofAgents(const QList<AgentSession> &cards)
{
    OrderAddressee found{cards.size() == 1 ? Sure : Unsure, {}};
    for (const AgentSession &card : cards)
        found.recipients << OrderRecipient{card, LiveAgentKinds::fromSource(card.source), card.cwd};
    return found;
}

} // namespace

AddresseeFinder::AddresseeFinder(const ContinueSessionWork &work, const ContinueStackPolicy::Decision &stack,
                                 const QString &home)
    : m_work(work),
      m_stack(stack),
      m_home(home),
      m_address(
          Utterance(work.voice.isEmpty() ? work.message : work.voice).addressee().value_or(Utterance::Addressee())),
      m_agent(work.resolvedQuery)
{
    const SessionQuery addressed(m_address.agent);
    if (!m_agent.namesAgent())
        m_agent = addressed;
    m_isNew = (m_address.isNew && (!addressed.namesAgent() || addressed.kind() == m_agent.kind()))
        || Phrase::in(newOne, work.resolvedQuery);
}

OrderAddressee AddresseeFinder::find() const
{
    const Cards named = addressees(m_work.resolvedQuery, m_work.sessions);
    if (named.size() == 1 && isNamedById(named[0], m_work.resolvedQuery))
        return m_isNew && !isYoungerThanOrder(named[0]) ? newAgentIn({folderOf(named[0])}) : ofAgents(named);
    if (const QStringList place = placeWords(m_work.resolvedQuery); !place.isEmpty()) {
        OrderAddressee found = inPlace(place);
        if (found.certainty == Sure && isStranger(place, found))
            found.certainty = Unsure;
        return found;
    }
    if (const auto folder = addressedFolder())
        return inFolder(*folder);
    return whoeverFits();
}

OrderAddressee AddresseeFinder::inPlace(const QStringList &place) const
{
    const QString &query = m_work.resolvedQuery;
    const auto isCalledSo = [&](const QString &folder) {
        return SessionQuery::wordsOf(Paths::lastComponent(folder)) == place;
    };
    const Cards named = addressees(query, m_work.sessions);
    const auto worksAtPlace = [&](const AgentSession &card) {
        return isCalledSo(card.cwd) || isCalledSo(card.projectFolder);
    };
    const Cards there =
        named.isEmpty() ? addressees(query.contains(u'/') ? query : place.join(u' '), m_work.sessions) : named;
    // "lantern" matches "lantern-docs" for want of a better card, but means a folder "lantern" where there is one.
    if (std::ranges::none_of(there, worksAtPlace) && projectsNamedIn(query, m_work.sessions, m_home).size() < 2) {
        const auto folder = folderOnDisk(query, place, m_home);
        if (folder && (there.isEmpty() || isCalledSo(*folder)))
            return inFolder(*folder);
    }
    if (!named.isEmpty()) // of those in "acme" and "acme/packages/api", the former
        return among(preferred(named, [&](const AgentSession &card) { return isCalledSo(card.cwd); }));
    if (!there.isEmpty() && std::ranges::count(there, there[0].cwd, &AgentSession::cwd) == there.size())
        return inFolder(folderOf(there[0]));
    OrderAddressee nobody = ofAgents(there.isEmpty() ? running() : there);
    nobody.certainty = Unknown;
    return nobody;
}

/// Whether he has named somebody whom nothing on the card calls so.
bool AddresseeFinder::isStranger(const QStringList &place, const OrderAddressee &found) const
{
    const auto told = toldByName.in(m_work.voice.isEmpty() ? m_work.message : m_work.voice);
    const QStringList name = SessionQuery(told.words("who"_L1)).otherWords();
    if (m_agent.namesAgent() || name.size() != 1 || !place.contains(name[0]))
        return false;
    return std::ranges::none_of(found.recipients, [&](const OrderRecipient &one) {
        return one.agent
            && (SessionQuery::wordsOf(one.agent->modelText()).contains(name[0])
                || !addressees(name[0], {*one.agent}).isEmpty());
    });
}

OrderAddressee AddresseeFinder::inFolder(const QString &folder) const
{
    Cards there = running();
    there.removeIf([&](const AgentSession &card) { return !worksIn(card, folder) || !isAsked(card); });
    if (there.isEmpty()) {
        const OrderRecipient starting = whoeverStartsIn(folder);
        return starting.agent ? OrderAddressee{Sure, {starting}} : newAgentIn({folder});
    }
    return among(preferred(there, [&](const AgentSession &card) { return folderOf(card) == folder; }));
}

OrderAddressee AddresseeFinder::among(const Cards &cards) const
{
    Cards asked = cards;
    asked.removeIf([this](const AgentSession &card) { return !isAsked(card); });
    if (asked.isEmpty()) { // "tell Codex", and a Claude works there
        OrderAddressee others = ofAgents(cards);
        others.certainty = Unsure;
        others.recipients << newAgent(folderOf(cards[0]));
        return others;
    }
    asked = likeliest(asked);
    if (m_isNew && std::ranges::none_of(asked, [this](const AgentSession &card) { return isYoungerThanOrder(card); })) {
        QStringList folders;
        for (const AgentSession &card : std::as_const(asked))
            folders << folderOf(card);
        return newAgentIn(folders);
    }
    return ofAgents(asked);
}

OrderAddressee AddresseeFinder::whoeverFits() const
{
    Cards fitting = running();
    fitting.removeIf([this](const AgentSession &card) { return !isAsked(card); });
    fitting = likeliest(fitting);
    const QStringList projects = projectsSaid(), places = placesSaid();
    if (m_isNew) {
        QStringList folders = places.isEmpty() ? projects : places;
        for (const AgentSession &card : fitting.isEmpty() ? running() : fitting) {
            if (places.isEmpty() && projects.isEmpty() && !isWeakWorkspace(card.cwd, m_home))
                folders << folderOf(card);
        }
        return newAgentIn(folders);
    }

    const auto isThere = [this](const QStringList &folders) {
        return [this, folders](const AgentSession &card) {
            return std::ranges::any_of(folders, [&](const QString &folder) { return worksIn(card, folder); });
        };
    };
    const Cards named = preferred(fitting, isThere(projects + places));
    QStringList elsewhere = places;
    if (named.size() == 1 && isWeakWorkspace(named[0].cwd, m_home))
        elsewhere += projects;
    elsewhere.removeIf([&](const QString &folder) { return std::ranges::any_of(fitting, isThere({folder})); });
    elsewhere.removeDuplicates();
    if (elsewhere.isEmpty() && named.size() > 1 && goingOn.atStart(m_work.resolvedQuery)) {
        if (const auto next = ContinueStackPolicy::pick(named, m_work.resolvedQuery, m_stack))
            return ofAgents({*next});
    }
    if (fitting.isEmpty() && elsewhere.isEmpty()) {
        const Cards over = preferred(ended(), isThere(projects));
        const auto next = goingOn.atStart(m_work.resolvedQuery)
            ? ContinueStackPolicy::pick(over, m_work.resolvedQuery, m_stack)
            : std::nullopt;
        return ofAgents(next ? Cards{*next} : over.mid(0, mostEnded));
    }

    OrderAddressee found = ofAgents(named);
    for (const QString &folder : std::as_const(elsewhere)) {
        found.certainty = Unsure;
        for (const AgentSession &card : running()) {
            if (folderOf(card) == folder)
                found.recipients << OrderRecipient{card, LiveAgentKinds::fromSource(card.source), folder};
        }
        found.recipients << whoeverStartsIn(folder);
    }
    return found;
}

OrderAddressee AddresseeFinder::newAgentIn(const QStringList &folders) const
{
    OrderAddressee found;
    for (const QString &folder : QSet(folders.cbegin(), folders.cend()))
        found.recipients << newAgent(folder);
    const bool canStart = found.recipients.size() == 1 && found.recipients[0].kind != LiveAgentKind::Other;
    found.certainty = canStart ? Sure : Unsure;
    return found;
}

QList<AgentSession> AddresseeFinder::running() const
{
    Cards cards = m_work.sessions;
    cards.removeIf([](const AgentSession &card) {
        return !ContinueStackPolicy::isEligible(card) || card.isHostAppCard() || hasEnded(card);
    });
    // An editor's card stays when that has long been closed.
    return preferred(cards, [](const AgentSession &card) { return card.cliPid || card.isBusy(); });
}

/// Those whose conversation can be taken up again, the latest first.
QList<AgentSession> AddresseeFinder::ended() const
{
    Cards cards = SessionOrder::newestFirst(m_work.sessions);
    cards.removeIf([this](const AgentSession &card) {
        return !ContinueStackPolicy::isEligible(card) || card.isHostAppCard() || card.isHostedByApp() || !hasEnded(card)
            || card.recentMessages.isEmpty() || !m_work.visibleIds.contains(card.id) || !isAsked(card);
    });
    return cards;
}

/// An agent that he sees; and only one at work can stop.
QList<AgentSession> AddresseeFinder::likeliest(const Cards &cards) const
{
    const Cards seen =
        preferred(cards, [this](const AgentSession &card) { return m_work.visibleIds.contains(card.id); });
    return m_work.isStop ? preferred(seen, std::mem_fn(&AgentSession::isBusy)) : seen;
}

bool AddresseeFinder::isAsked(const AgentSession &card) const
{
    return m_agent.allowsAgentOf(card);
}

/// Whoever was started for the order is the new one.
bool AddresseeFinder::isYoungerThanOrder(const AgentSession &card) const
{
    const auto status = card.cliPid ? Platform::current().processes->status(*card.cliPid) : std::nullopt;
    return status && m_work.saidAt.isValid() && status->startedAt >= m_work.saidAt;
}

bool AddresseeFinder::worksIn(const AgentSession &card, const QString &folder) const
{
    return folderOf(card) == folder || (!CardDetails::subfolder(card).isEmpty() && card.projectFolder == folder);
}

QString AddresseeFinder::folderOf(const AgentSession &card) const
{
    return Paths::standardized(card.cwd, m_home);
}

OrderRecipient AddresseeFinder::whoeverStartsIn(const QString &folder) const
{
    for (const AgentSession &card : m_isNew ? Cards() : ended()) {
        if (folderOf(card) == folder)
            return {card, LiveAgentKinds::fromSource(card.source), folder};
    }
    return newAgent(folder);
}

/// Where no kind is named, it is that of the one who has worked there.
OrderRecipient AddresseeFinder::newAgent(const QString &folder) const
{
    LiveAgentKind kind = m_agent.kind();
    for (const AgentSession &card : SessionOrder::newestFirst(m_work.sessions)) {
        if (kind == LiveAgentKind::Other && !m_agent.namesAgent() && ContinueStackPolicy::isEligible(card)
            && folderOf(card) == folder)
            kind = LiveAgentKinds::fromSource(card.source);
    }
    return {std::nullopt, kind, folder};
}

/// "Tell the Codex in rust to run its tests".
std::optional<QString> AddresseeFinder::addressedFolder() const
{
    if (m_address.place.isEmpty())
        return std::nullopt;
    const SessionQuery said(m_address.place);
    std::optional<QString> longest;
    qsizetype mostWords = 0;
    for (const QString &folder : knownFolders()) {
        for (const SessionQuery::Span span : said.findName(SessionQuery::wordsOf(Paths::lastComponent(folder)))) {
            if (span.begin == 0 && span.end > mostWords) {
                longest = folder;
                mostWords = span.end;
            }
        }
    }
    return longest ? longest : firstExistingDirectory(m_address.place.section(u' ', 0, 0), m_home);
}

/// The folders in which something is to be done: "in harbour", "in the notes folder", "~/code/quay/x.c". "In the docs" names
/// none.
QStringList AddresseeFinder::placesSaid() const
{
    QStringList places;
    QList<SessionQuery> clauses;
    for (const QString &text : {m_work.voice, m_work.message}) {
        for (const Utterance::Clause &clause : Utterance(text).clauses()) {
            if (clause.sense != Utterance::Sense::Denial)
                clauses << SessionQuery(clause.text);
        }
        if (const auto path = firstExistingDirectory(text, m_home)) {
            if (const auto project = ProjectFolders::nearestProjectRoot(*path, m_home))
                places << *project;
        }
    }
    for (const QString &folder : knownFolders()) {
        const QStringList name = SessionQuery::wordsOf(Paths::lastComponent(folder));
        const auto isProject = [&] { return ProjectFolders::nearestProjectRoot(folder, m_home) == folder; };
        const auto isSaid = [&](const SessionQuery &clause) {
            return std::ranges::any_of(clause.findName(name), [&](SessionQuery::Span span) {
                return clause.isPlace(span) && (clause.isCalledFolder(span) || isProject());
            });
        };
        if (std::ranges::any_of(clauses, isSaid))
            places << folder;
    }
    places.removeDuplicates();
    return places;
}

QStringList AddresseeFinder::projectsSaid() const
{
    const QStringList projects = projectsNamedIn(m_work.voice, m_work.sessions, m_home);
    return projects.isEmpty() ? projectsNamedIn(m_work.message, m_work.sessions, m_home) : projects;
}

/// Where agents work or have worked, and those in the usual places.
QStringList AddresseeFinder::knownFolders() const
{
    QStringList folders;
    for (const AgentSession &card : m_work.sessions) {
        if (ContinueStackPolicy::isEligible(card) && !isWeakWorkspace(card.cwd, m_home))
            folders << folderOf(card);
    }
    folders += foldersInUsualPlaces(m_home);
    folders.removeDuplicates();
    return folders;
}

QStringList AddresseeFinder::projectsNamedIn(const QString &text, const Cards &sessions, const QString &home)
{
    const SessionQuery words(text);
    QMultiMap<QString, SessionQuery::Span> named;
    for (const AgentSession &card : sessions) {
        if (!ContinueStackPolicy::isEligible(card) || isWeakWorkspace(card.cwd, home))
            continue;
        QStringList names{Paths::lastComponent(card.cwd)};
        names << SessionVoiceControl::namesOfSubfolder(card);
        if (!CardDetails::subfolder(card).isEmpty()
            && std::ranges::find(sessions, card.projectFolder, &AgentSession::cwd) == sessions.end())
            names << Paths::lastComponent(card.projectFolder);
        for (const QString &name : std::as_const(names)) {
            for (const SessionQuery::Span span : words.findName(SessionQuery::wordsOf(name)))
                named.insert(Paths::standardized(card.cwd, home), span);
        }
    }
    QStringList folders;
    for (const auto &[folder, span] : named.asKeyValueRange()) {
        if (std::ranges::none_of(named, [&span](SessionQuery::Span other) { return other.encloses(span); }))
            folders << folder;
    }
    folders.removeDuplicates();
    return folders;
}

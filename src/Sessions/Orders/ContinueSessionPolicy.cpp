#include "Sessions/Orders/ContinueSessionPolicy.h"

#include "Platform/Expression.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/Orders/AgentPromptComposer.h"
#include "Sessions/Orders/DeliveryIdempotencyPolicy.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/Questions/SessionQuery.h"
#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;
using namespace AgentWorkspacePolicy;
using DeliveryIdempotencyPolicy::Intent;
using SessionVoiceControl::addressees;
using SessionVoiceControl::hasEnded;
using Work = ContinueSessionWork;

namespace {

/// What the query says beside the kind of agent.
QStringList placeWords(const QString &query)
{
    QStringList words = SessionQuery(query).otherWords();
    words.removeIf([](const QString &word) { return word == "new"_L1 || word == "fresh"_L1; });
    return ContinueStackPolicy::isVagueContinueQuery(query) ? QStringList() : words;
}

bool isNamedById(const Work &work)
{
    return work.target && work.resolvedQuery.contains(work.target->shortId(), Qt::CaseInsensitive)
        && !work.resolvedQuery.isEmpty();
}

bool isInNoProject(const Work &work, const QString &home)
{
    return !work.target || isWeakWorkspace(work.target->cwd, home);
}

/// Those that pass, unless none would be left.
template<typename Test>
QList<AgentSession> preferred(const QList<AgentSession> &cards, Test test)
{
    QList<AgentSession> kept = cards;
    kept.removeIf(std::not_fn(test));
    return kept.isEmpty() ? cards : kept;
}

template<typename Test>
void keepMatches(Work &work, Test test)
{
    work.setMatched(preferred(work.matched, test));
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

/// The folders that the text names. "Push the lantern docs" is for "lantern-docs", also beside a "lantern".
QSet<QString> projectsNamedIn(const QString &text, const QList<AgentSession> &sessions, const QString &home)
{
    const SessionQuery words(text);
    QMultiMap<QString, SessionQuery::Span> named;
    for (const AgentSession &card : sessions) {
        if (card.isSubagent() || card.isPersonaCard() || isWeakWorkspace(card.cwd, home))
            continue;
        for (const SessionQuery::Span span : words.findName(SessionQuery::wordsOf(Paths::lastComponent(card.cwd))))
            named.insert(Paths::standardized(card.cwd, home), span);
    }
    QSet<QString> folders;
    for (const auto &[folder, span] : named.asKeyValueRange()) {
        if (std::ranges::none_of(named, [&span](SessionQuery::Span other) { return other.encloses(span); }))
            folders << folder;
    }
    return folders;
}

/// The query says whom the order is for, and the order may well speak of other projects.
void findFolderInQuery(Work &work, const QStringList &place, const QString &home)
{
    if (isNamedById(work)) {
        if (!hasEnded(*work.target))
            work.desiredCwd = work.target->cwd;
        return;
    }
    const QString name = work.resolvedQuery.contains(u'/') ? work.resolvedQuery : place.join(u' ');
    const auto isCalledSo = [&](const QString &folder) {
        return SessionQuery::wordsOf(Paths::lastComponent(folder)) == place;
    };
    const QList<AgentSession> there = work.target ? work.matched : addressees(name, work.sessions);
    std::optional<QString> folder;
    if (!there.isEmpty() && std::ranges::count(there, there.first().cwd, &AgentSession::cwd) == there.size())
        folder = there.first().cwd;

    // "lantern" matches "lantern-docs" for want of a better card, but means a folder "lantern" where there is one.
    if (std::ranges::none_of(there, isCalledSo, &AgentSession::cwd)) {
        const auto onDisk = folderOnDisk(work.resolvedQuery, place, home);
        const bool namesSeveral = projectsNamedIn(work.resolvedQuery, work.sessions, home).size() > 1;
        if (onDisk && !namesSeveral && (there.isEmpty() || isCalledSo(*onDisk))) {
            folder = onDisk;
            work.setMatched({});
        }
    }
    work.desiredCwd = folder;
}

/// Whoever names no place means an agent that he sees.
void preferVisible(Work &work)
{
    keepMatches(work, [&](const AgentSession &card) { return work.visibleIds.contains(card.id); });
}

/// The one running agent that the query leaves.
std::optional<AgentSession> onlyOneThatFits(Work work, const QString &home)
{
    preferVisible(work);
    const bool isOne = work.matched.size() == 1 && !hasEnded(*work.target) && !isInNoProject(work, home);
    return isOne ? work.target : std::nullopt;
}

/// "Tell Codex to fix what Claude broke" names one; "round pi to two digits" and "fix the cursor" name none.
SessionQuery agentAddressedIn(const QString &voice)
{
    static const Expression address(
        uR"((?i)(?:\b(?:ask|tell|have|let|get|use|with|in|via|hey|ok(?:ay)?|please|sag|frage?|lass|bitte|)"
        uR"((?:give|hand|send)\s+(?:it|this|that)\s+to)[\s,]+|^\W*)(?:(?:the|my|our)\s+)?(\w+(?:\s+code\b)?))");
    QStringList names;
    for (const QRegularExpressionMatch &match : address->globalMatch(voice))
        names << match.captured(1);
    return SessionQuery(names.join(u' '));
}

/// "The one in harbor" is whoever runs there.
void findAgentsThere(Work &work, const QString &folder, const SessionQuery &query, const QString &home)
{
    const auto runsThere = [&](const AgentSession &card) {
        return !hasEnded(card) && Paths::standardized(card.cwd, home) == folder;
    };
    if (std::ranges::any_of(work.matched, runsThere))
        return;
    const SessionQuery addressed = agentAddressedIn(work.voice);
    QList<AgentSession> there = work.sessions;
    there.removeIf([&](const AgentSession &card) {
        return card.isSubagent() || card.isPersonaCard() || !runsThere(card) || !query.allowsAgentOf(card)
            || !addressed.allowsAgentOf(card);
    });
    if (there.size() == 1)
        return work.adopt(there.constFirst());
    if (!there.isEmpty()) {
        work.setMatched(there);
        work.resolvedQuery = folder;
    }
}

/// Not "create a new Claude client".
bool asksForNewAgent(const Work &work)
{
    static const auto &other = *new QString(uR"((?:new|another|second|fresh|separate|neuen?|weiteren?)\s+(?:%1))"_s.arg(
        LiveAgentKinds::anyName({LiveAgentKind::Cursor})));
    static const auto &start = *new QRegularExpression(Expression::compile(
        uR"((?i)(?:^(?:an?\s+)?|\b(?:start|open|launch|run|use|begin|spin up|ask|get|starte|öffne)\s+(?:up\s+)?(?:an?\s+|eine[nr]?\s+)?)%1(?=[,.;]|$|\s+(?:cli|session|agent|terminal|window|in|at|for|on|and|to|that|im|und|für)\b))"_s
            .arg(other)));
    static const auto &delegation = *new QRegularExpression(Expression::compile(
        uR"((?i)\b(?:have|let|lass)\s+(?:an?\s+|eine[nr]?\s+)?%1\s+(?!account|api|build|client|config|key|model|plugin|release|version)\w)"_s
            .arg(other)));
    return work.resolvedQuery.contains(start) || work.voice.contains(start) || work.voice.contains(delegation);
}

/// "Tell Codex what Claude said in lantern" names no place for Codex.
QString withoutOtherAgents(QString text, LiveAgentKind addressee)
{
    // "Cursor" and "pi" are words too.
    static const auto &clause = *new QRegularExpression(
        Expression::compile(uR"((?i)\b(?:%1)\b.*?(?=[,.;:!?](?:\s|$)|\s(?:and|but|then|und|aber)\s|\n|$))"_s.arg(
            LiveAgentKinds::anyName({LiveAgentKind::Cursor, LiveAgentKind::Pi}))));
    for (qsizetype from = 0; addressee != LiveAgentKind::Other;) {
        const auto match = clause.match(text, from);
        if (!match.hasMatch())
            break;
        const bool isOther = LiveAgentKinds::mentionedIn(match.captured()) != addressee;
        from = isOther ? match.capturedStart() : match.capturedStart() + 1;
        if (isOther)
            text.remove(match.capturedStart(), match.capturedLength());
    }
    return text;
}

/// "Write the release notes" names no folder, though there may be one called "Notes".
std::optional<QString> folderMeant(const Work &work, const QString &query, const QString &home)
{
    if (work.openFolderOnly)
        return resolveWorkspacePathBlocking({work.message, work.voice, query}, work.sessions, home);
    const auto fitting = onlyOneThatFits(work, home);
    const LiveAgentKind addressee = LiveAgentKinds::mentionedIn(query).value_or(LiveAgentKind::Other);
    for (const QString &text : {work.message, work.voice, query}) {
        if (auto place = placeNamedIn(withoutOtherAgents(text, addressee), work.sessions,
                                      fitting ? fitting->cwd : QString(), home))
            return place;
    }
    if (fitting)
        return fitting->cwd;
    const QString request = withoutOtherAgents(work.message + u'\n' + work.voice, addressee);
    const QSet<QString> named = projectsNamedIn(request, work.sessions, home);
    return named.size() == 1 ? std::optional(*named.cbegin()) : std::nullopt;
}

void findFolderInRequest(Work &work, const QString &query, const QString &home)
{
    work.desiredCwd = folderMeant(work, query, home);
    if (!work.desiredCwd)
        return;
    if (!work.openFolderOnly)
        findAgentsThere(work, *work.desiredCwd, SessionQuery(query), home);
    const auto holdsFolder = [&](const AgentSession &card) {
        return !isWeakWorkspace(card.cwd, home)
            && Paths::isWithin(*work.desiredCwd, Paths::standardized(card.cwd, home));
    };
    keepMatches(work, holdsFolder);
    keepMatches(work, [&](const AgentSession &card) { return Paths::standardized(card.cwd, home) == work.desiredCwd; });
    // The path of a file in a session's project asks for no second agent in that file's folder.
    if (work.target && holdsFolder(*work.target) && !work.openFolderOnly)
        work.desiredCwd = work.target->cwd;
}

bool asksForFolderOnly(const QString &text)
{
    return looksLikeOpenFolderInAgentOnly(text) || looksLikeWorkspaceSwitchRequest(text);
}

} // namespace

Work ContinueSessionPolicy::resolved(Work work, const ContinueStackPolicy::Decision &stack, const QString &home)
{
    const QString query = work.resolvedQuery;
    work.openFolderOnly = asksForFolderOnly(work.voice.isEmpty() ? work.message : work.voice);
    work.wantsNewAgent = asksForNewAgent(work);
    work.setMatched(addressees(query, work.sessions));
    const auto isAddressed = [words = agentAddressedIn(work.voice)](const AgentSession &card) {
        return words.allowsAgentOf(card);
    };
    // "Tell it to go ahead" is for one that runs, though another may have been left with more to do.
    const auto running = preferred(work.sessions, [](const AgentSession &card) {
        return ContinueStackPolicy::isEligible(card) && !hasEnded(card);
    });
    if (const auto picked = ContinueStackPolicy::pick(preferred(running, isAddressed), query, stack))
        work.adopt(*picked);
    keepMatches(work, isAddressed);

    const QStringList place = placeWords(query);
    if (place.isEmpty() || work.openFolderOnly || (work.target && isInNoProject(work, home)))
        findFolderInRequest(work, query, home);
    else
        findFolderInQuery(work, place, home);

    preferVisible(work);

    const auto mentioned = LiveAgentKinds::mentionedIn(query);
    work.agentKind = work.target
        ? LiveAgentKinds::fromSource(work.target->source)
        : mentioned.value_or(LiveAgentKinds::mentionedIn(work.haystack()).value_or(LiveAgentKind::Other));
    work.executeHandoff = std::ranges::any_of(QStringList{work.voice, work.message, query}, looksLikeExecuteHandoff);
    return work;
}

std::optional<AgentSession> ContinueSessionPolicy::livePeer(const Work &work, const QString &home)
{
    if (!work.executeHandoff || !isInNoProject(work, home))
        return std::nullopt;
    // Never an agent of another project than the one that was named, and never one of several by chance.
    if (!work.desiredCwd && !placeWords(work.resolvedQuery).isEmpty())
        return std::nullopt;
    QList<AgentSession> peers = work.sessions;
    peers.removeIf([&](const AgentSession &card) {
        return card.isSubagent() || card.isPersonaCard() || hasEnded(card) || isWeakWorkspace(card.cwd, home)
            || needsFreshCLI(card.cwd, work.desiredCwd, home)
            || (work.agentKind != LiveAgentKind::Other && LiveAgentKinds::fromSource(card.source) != work.agentKind);
    });
    return peers.size() == 1 ? preferLiveSession(work.desiredCwd, work.agentKind, peers, home) : std::nullopt;
}

bool ContinueSessionPolicy::continueNeedsFreshCLI(const Work &work, const QString &home)
{
    if (work.wantSidecar || work.agentKind == LiveAgentKind::Cursor || work.agentKind == LiveAgentKind::Other
        || work.desiredCwd.value_or(QString()).isEmpty())
        return false;
    if (isInNoProject(work, home) || hasEnded(*work.target) || work.wantsNewAgent)
        return true;
    return work.openFolderOnly || needsFreshCLI(work.target->cwd, work.desiredCwd, home);
}

bool ContinueSessionPolicy::mayFallBackToTarget(const Work &work, const QString &home)
{
    return work.target && !hasEnded(*work.target) && (work.openFolderOnly || isInNoProject(work, home));
}

QString ContinueSessionPolicy::continuePasteMessage(const Work &work)
{
    if (work.openFolderOnly && !work.openedFreshCLI && work.desiredCwd) {
        return work.message.trimmed()
            + u"\nContinue work in this project. Do not try to change the session working directory."_s;
    }
    // A line that asks for nothing but another folder: the agent can't change its own.
    QStringList lines = work.message.split(u'\n');
    const bool asksForWork = !std::ranges::all_of(
        lines, [](const QString &line) { return line.trimmed().isEmpty() || looksLikeWorkspaceSwitchRequest(line); });
    if (asksForWork)
        lines.removeIf(looksLikeWorkspaceSwitchRequest);
    return lines.join(u'\n');
}

QString ContinueSessionPolicy::composeAgentMessage(const Work &work, const QString &message)
{
    if (message.trimmed().isEmpty())
        return {};
    const auto context = AgentPromptComposer::Context::current(work.voice, work.isTyped);
    return work.target ? AgentPromptComposer::forLiveAgent(message, *work.target, context)
                       : AgentPromptComposer::forSidecarAgent(message, std::nullopt, context);
}

AgentSession ContinueSessionPolicy::freshAgent(const Work &work)
{
    const QString folder = work.desiredCwd.value_or(QString());
    return {.source = LiveAgentKinds::sessionSource(work.agentKind),
            .cwd = folder,
            .projectName = Paths::lastComponent(folder)};
}

// The keys are made of the message and not of the work order, which quotes the session's track and last lines and so
// is never the same twice.
QStringList ContinueSessionPolicy::deliveryKeys(const Work &work, const QString &message)
{
    const Intent intent = work.wantSidecar ? Intent::Sidecar : Intent::LivePaste;
    const QString session = work.target ? work.target->id : "unresolved:"_L1 + work.resolvedQuery;
    QStringList keys{DeliveryIdempotencyPolicy::key(session, message, intent)};
    if (work.target && work.target->cliPid)
        keys << DeliveryIdempotencyPolicy::key(u"process:%1"_s.arg(*work.target->cliPid), message, intent);
    return keys;
}

QString ContinueSessionPolicy::freshStartKey(LiveAgentKind kind, const QString &cwd, const QString &message)
{
    return DeliveryIdempotencyPolicy::key(u"fresh:%1:%2"_s.arg(LiveAgentKinds::sessionSource(kind), cwd), message,
                                          Intent::LivePaste);
}

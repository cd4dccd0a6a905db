/*
 * Judges from the cards which sessions wait for the user, report a CI result or seem stuck. What a
 * session says (asksForUser) and how fresh it is (mayStillWait) are judged apart and joined in
 * isWaitingForUser, on which scan, waitingIDs and handoffTrackStatus rest. The events of scan
 * carry fingerprints, by which SeenEvents lets through only those not met before. The other
 * functions put a state or an event into words.
 */
#include "Sessions/Watching/SessionWatchService.h"

#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/Questions/SessionVoiceControlMatching.h"
#include "Sessions/Watching/AgentWords.h"

#include <ranges>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace SessionWatchService;

namespace {

// Counted from the last activity; an open question of a session with a process is exempt.
constexpr auto longestWait = 600s;
constexpr auto oldestCINews = 1200s;
constexpr auto stuckAfter = 1500s;
// Past 200 the list is cut to the newest 120, which leaves room for 81 new ones before the next
// cut.
constexpr qsizetype mostFingerprints = 200;
constexpr qsizetype keptFingerprints = 120;

/// A host's card only repeats what its newest agent says.
bool isWatched(const AgentSession &card)
{
    return !card.isPersonaCard() && !card.isHostAppCard() && (!card.isSubagent() || card.isHostedByApp());
}

// Zero if lastActivity is invalid, as msecsTo gives 0 then. Such a card would look fresh, which is
// why mayStillWait checks the date itself.
std::chrono::milliseconds idleTime(const AgentSession &card, const QDateTime &now)
{
    return std::chrono::milliseconds(card.lastActivity.msecsTo(now));
}

// The pointer leads into the card's own messages, so the card must outlive it. Null if the agent
// has said nothing.
const SessionChatMessage *lastAgentMessage(const AgentSession &card)
{
    const auto newestFirst = card.recentMessages | std::views::reverse;
    const auto message = std::ranges::find(newestFirst, false, &SessionChatMessage::isUser);
    return message == newestFirst.end() ? nullptr : &*message;
}

/// Which stays until it is answered.
bool isOpenQuestion(const SessionChatMessage *message)
{
    return message && (message->pendingBlockingTool || message->isQuestionAside);
}

QString assistantText(const AgentSession &card)
{
    const SessionChatMessage *message = lastAgentMessage(card);
    return message ? message->text : card.subtitleText();
}

// Starts from a fixed number, so equal texts give equal results in every run, and overflow just
// wraps around. "a" gives 5381 * 127 + 97 = 683484, which is "a6ddc".
QString stableHash(const QString &text)
{
    quint64 hash = 5381;
    for (const char byte : text.toUtf8())
        hash = hash * 127 + quint8(byte);
    return QString::number(hash, 16);
}

Event eventOf(const AgentSession &card, Kind kind, const QString &summary, const QStringList &fingerprint)
{
    return {kind, card.id, card.sourceLabel(), SessionVoiceControl::spokenName(card), summary, fingerprint.join(u'|')};
}

// With an empty text this is the prefix of all waits of the session. "wait|s1|" ends in a
// separator, so it does not match those of "s10".
QString waitFingerprint(const QString &sessionId, const QString &text)
{
    return QStringList{u"wait"_s, sessionId, text}.join(u'|');
}

Event waitEvent(const AgentSession &card)
{
    const QString text = assistantText(card);
    // The ask is part of the fingerprint, so the same words in answer to a new prompt are a new
    // event.
    return eventOf(card, Kind::AgentWait, Text::first(text, 160),
                   {waitFingerprint(card.id, stableHash(Text::first(text, 200)) + currentAsk(card))});
}

std::optional<Event> ciEvent(const AgentSession &card)
{
    const QString text = assistantText(card);
    const AgentWords::CIResult result = AgentWords::detectCI(text);
    if (result == AgentWords::CIResult::Unknown)
        return std::nullopt;
    const bool isRed = result == AgentWords::CIResult::Failed;
    const Kind kind = isRed ? Kind::CIFailed : Kind::CIPassed;
    // The same report counts once however often it is scanned, while a change from red to green
    // makes a new fingerprint.
    return eventOf(card, kind,
                   (isRed ? u"CI/tests look red — "_s : u"CI/tests look green — "_s) + Text::first(text, 120),
                   {u"ci"_s, Cases::rawValue(kind), card.id, stableHash(Text::first(text, 240))});
}

Event stuckEvent(const AgentSession &card, std::chrono::milliseconds idle)
{
    return eventOf(card, Kind::StuckRunning, u"Still running with no activity for %1m"_s.arg(idle / 1min),
                   {u"stuck"_s, card.id, QString::number(card.lastActivity.toSecsSinceEpoch() / 600)});
}

} // namespace

QList<Event> SessionWatchService::scan(const QList<AgentSession> &sessions, Watches watches, const QDateTime &now)
{
    QList<Event> events;
    for (const AgentSession &card : sessions) {
        if (!isWatched(card))
            continue;
        const auto idle = idleTime(card, now);
        if (watches.agentWaits && isWaitingForUser(card, now))
            events << waitEvent(card);
        // Old CI news is passed over. As this limit lies below stuckAfter, one card can't give
        // both a CI and a stuck event.
        if (const auto event = watches.ci && idle < oldestCINews ? ciEvent(card) : std::nullopt)
            events << *event;
        if (watches.stuckRunning && card.status == SessionAgentStatus::Running && idle > stuckAfter)
            events << stuckEvent(card, idle);
    }
    return events;
}

QList<Event> SeenEvents::keepNew(QList<Event> events)
{
    QList<Event> news;
    for (Event &event : events) {
        // Taken out and put back at the end, so the cut below drops those not met for longest. Of
        // equal events within one call only the first is kept.
        const bool wasSeen = m_fingerprints.removeOne(event.fingerprint);
        m_fingerprints << event.fingerprint;
        if (!wasSeen)
            news << std::move(event);
    }
    if (m_fingerprints.size() > mostFingerprints)
        m_fingerprints = m_fingerprints.last(keptFingerprints);
    return news;
}

void SeenEvents::forgetWait(const QString &sessionId)
{
    const QString wait = waitFingerprint(sessionId, {});
    // After this, the same wait counts as new again.
    m_fingerprints.removeIf([&wait](const QString &fingerprint) { return fingerprint.startsWith(wait); });
}

bool SessionWatchService::asksForUser(const AgentSession &session)
{
    const SessionChatMessage *message = lastAgentMessage(session);
    // A busy agent asks only if its last message is a question aside; otherwise it is still at
    // work.
    if (!isWatched(session) || (session.isBusy() && !(message && message->isQuestionAside)))
        return false;
    // Comes before the check for an answer, so a user message after an open question does not
    // settle it.
    if (isOpenQuestion(message))
        return true;
    const bool isAnswered = !session.recentMessages.isEmpty() && session.recentMessages.constLast().isUser;
    const bool isWithdrawn = message && message->id.isNull();
    // Without an open question, the user's having the last word or a null message id rules an ask
    // out. Otherwise a failure counts as one, as do words that sound like a question the agent
    // can't go on without.
    return !isAnswered && !isWithdrawn
        && ((message && message->isFailure) || AgentWords::looksLikeUserBlockingQuestion(assistantText(session)));
}

bool SessionWatchService::mayStillWait(const AgentSession &session, const QDateTime &now)
{
    // A question in a transcript may have been settled elsewhere, but a running agent's dialog stays until its answer.
    const SessionChatMessage *message = session.cliPid ? lastAgentMessage(session) : nullptr;
    // Without a process the message is null here, so only the ten minutes count. An ended session
    // does not wait, however fresh it is.
    return session.lastActivity.isValid() && !SessionVoiceControl::hasEnded(session)
        && (idleTime(session, now) < longestWait || isOpenQuestion(message));
}

bool SessionWatchService::isWaitingForUser(const AgentSession &session, const QDateTime &now)
{
    return mayStillWait(session, now) && asksForUser(session);
}

bool SessionWatchService::needsUser(const AgentSession &session)
{
    // With a process neither the time limit nor the check for an end applies, unlike in
    // isWaitingForUser.
    return asksForUser(session) && (session.cliPid || mayStillWait(session, Platform::current().clock->now()));
}

QString SessionWatchService::wordsOfAsk(const AgentSession &session)
{
    const SessionChatMessage *message = lastAgentMessage(session);
    // Open questions and failures are given in full; from other text only the line that asks is
    // taken.
    const bool isWhole = isOpenQuestion(message) || (message && message->isFailure);
    return isWhole ? message->text : AgentWords::askingLine(assistantText(session));
}

QString SessionWatchService::currentAsk(const AgentSession &session)
{
    const SessionChatMessage *message = lastAgentMessage(session);
    if (message && CardDetails::hasLastingId(*message))
        return message->id.toString();
    // The prompt stays the same from one reading to the next, so the wait keeps its fingerprint.
    return stableHash(CardDetails::lastPrompt(session)); // the message's id is made up at each reading
}

QString SessionWatchService::stateText(const AgentSession &session)
{
    // Asked first, so a session that needs the user is not described by its plain status.
    if (needsUser(session))
        return u"waiting for the user"_s;
    // A sub-agent has no process of its own.
    return !session.isSubagent() && SessionVoiceControl::hasEnded(session) ? u"ended"_s : session.statusText();
}

QSet<QString> SessionWatchService::waitingIDs(const QList<AgentSession> &sessions, const QDateTime &now)
{
    QSet<QString> ids;
    for (const AgentSession &session : sessions) {
        if (isWaitingForUser(session, now))
            ids << session.id;
    }
    return ids;
}

QString SessionWatchService::spokenLine(const Event &event)
{
    // Each kind returns from its case. A new one needs a case here too, as control must not reach
    // the end.
    switch (event.kind) {
    case Kind::AgentWait: return u"%1 is waiting for you."_s.arg(event.projectName);
    case Kind::CIFailed: return u"CI failed on %1."_s.arg(event.projectName);
    case Kind::CIPassed: return u"CI passed on %1."_s.arg(event.projectName);
    case Kind::StuckRunning: return u"%1 still looks stuck running."_s.arg(event.projectName);
    }
    Q_UNREACHABLE();
}

std::optional<Event> SessionWatchService::mostUrgent(const QList<Event> &events)
{
    // The order of the enumerators in Kind decides: the smallest wins, and the earlier event on a
    // tie. If that is a passed CI, or there are no events, nothing is urgent.
    const auto event = std::ranges::min_element(events, {}, &Event::kind);
    return event == events.end() || event->kind == Kind::CIPassed ? std::nullopt : std::optional(*event);
}

HandoffStatus SessionWatchService::handoffTrackStatus(const AgentSession &session, const QDateTime &now)
{
    using enum SessionTrackRegistry::TrackStatus;
    // Checked before the wait, so a busy agent with a question aside still counts as running.
    if (session.isBusy())
        return {Running, u"agent active (%1)"_s.arg(session.timeAgo(now))};
    if (isWaitingForUser(session, now))
        return {Waiting, u"needs your input"_s};
    // An ended session also comes out here as Idle; Done and Error are not told from a card.
    return {Idle, u"session idle (%1)"_s.arg(session.timeAgo(now))};
}

#pragma once

#include "Platform/Cases.h"
#include "Sessions/AgentSession.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"

#include <QSet>

/// Finds on the cards what is worth telling the user.
namespace SessionWatchService {

/// The most urgent first.
enum class Kind { CIFailed, AgentWait, StuckRunning, CIPassed };
CASES(Kind, {CIFailed, u"ci_failed", u"Watch · CI failed"}, {AgentWait, u"agent_wait", u"Watch · needs input"},
      {StuckRunning, u"stuck_running", u"Watch · stuck"}, {CIPassed, u"ci_passed", u"Watch · CI passed"})

struct Event
{
    Kind kind;
    QString sessionId;
    QString sourceLabel;
    QString projectName; ///< fit to be spoken
    QString summary;
    QString fingerprint; ///< the same for as long as it is the same news
};

struct Watches
{
    bool agentWaits = false;
    bool ci = false;
    bool stuckRunning = false;
};

/// All that holds now, told already or not, in the order of the cards.
QList<Event> scan(const QList<AgentSession> &sessions, Watches watches, const QDateTime &now);

/// Lets each finding through once.
class SeenEvents
{
public:
    QList<Event> keepNew(QList<Event> events);
    /// To be called when a session no longer waits. Should it wait again, in the same words too, that is news.
    void forgetWait(const QString &sessionId);

private:
    QStringList m_fingerprints; ///< the one found last at the end
};

/// Whether the agent's last words ask for the user, however long ago. Slow: it searches them for many phrases.
bool asksForUser(const AgentSession &session);
/// Whether what the agent asked would still count as a wait.
bool mayStillWait(const AgentSession &session, const QDateTime &now);
/// Whether `asksForUser` and `mayStillWait` both hold: then his card says so, and he is notified.
bool isWaitingForUser(const AgentSession &session, const QDateTime &now);
/// Whether a running agent `asksForUser`: so he is told when he asks, however old the question is. Of a chat without a
/// process, as in an editor, nothing tells that it is still open; there `isWaitingForUser` decides.
bool needsUser(const AgentSession &session);
/// What the agent asks or wants to do, or why it has stopped; of a longer answer the last line, without options.
QString wordsOfAsk(const AgentSession &session);
/// Tells one question or approval from the next that is asked in the same words.
QString currentAsk(const AgentSession &session);
/// The state of the session's agent, in the words that the brain is given.
QString stateText(const AgentSession &session);
QSet<QString> waitingIDs(const QList<AgentSession> &sessions, const QDateTime &now);

QString spokenLine(const Event &event);
/// The event to say aloud; good news is not said.
std::optional<Event> mostUrgent(const QList<Event> &events);

struct HandoffStatus
{
    SessionTrackRegistry::TrackStatus status;
    QString detail;
};
HandoffStatus handoffTrackStatus(const AgentSession &session, const QDateTime &now);

} // namespace SessionWatchService

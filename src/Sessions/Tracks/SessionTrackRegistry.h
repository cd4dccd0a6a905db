#pragma once

#include "Platform/Cases.h"
#include "Sessions/AgentSession.h"

#include <QMap>

#include <mutex>

class Clock;

/// The work of agents under short codes, by which the brain refers to it. Safe from any thread.
class SessionTrackRegistry
{
public:
    enum class Kind { LivePaste, Sidecar, Orchestrator, Discovered, Other };
    enum class TrackStatus { Running, Waiting, Done, Error, Idle };

    struct Track
    {
        QString id;
        QString shortCode; ///< four hexadecimal digits in upper case
        Kind kind = Kind::Other;
        QString label;
        QString source;
        std::optional<QString> linkedSessionId;
        QString task;
        std::optional<TrackStatus> mark; ///< set by `mark`; it counts before `live`
        TrackStatus live = TrackStatus::Running;
        QDateTime createdAt;
        QDateTime updatedAt;
        QString lastDetail;
        QString cwd;

        TrackStatus status() const { return mark.value_or(live); }
        /// "BH-00A1"
        QString code() const { return QStringLiteral("BH-") + shortCode; }
    };

    struct Handoff
    {
        Kind kind = Kind::LivePaste;
        QString label;
        QString source;
        std::optional<QString> linkedSessionId;
        QString task;
        QString cwd;
        QString detail;
    };

    static SessionTrackRegistry &shared();
    SessionTrackRegistry();

    /// By its id, its code (with or without "BH-", in any letter case) or the id of its session.
    std::optional<Track> track(const QString &idOrCode) const;
    /// A track's id or "BH-" code becomes its session's id, or its label if it has no session. All else stays.
    QString expandQuery(const QString &query) const;
    /// What was handed over, as lines for a prompt; empty without any.
    QString contextBlock() const;

    /// If the session has a track that runs or waits, that one goes on with the new task.
    Track registerHandoff(const Handoff &handoff);
    /// `cwd` may be empty.
    Track registerOrchestrator(const QString &runId, const QString &task, const QString &cwd);
    void mark(const QString &trackId, TrackStatus status, const QString &detail = {});
    /// For each new list of cards: those at work get a track, and old tracks go.
    void syncDiscovered(const QList<AgentSession> &cards);

    /// "Sent lantern (running)"
    static QString speakLine(const Track &track, const QString &verb);
    /// "Sent that to Codex window on lantern."
    static QString sentLine(const Track &track, const QString &channel);
    /// The user hears `lastWord`.
    static QString narrateDelegation(const Track &track, const QString &channel, const QString &lastWord,
                                     const QString &body);
    static QString narrateFailure(const std::optional<Track> &track, const QString &channel, const QString &body);

private:
    const Track *trackUnlocked(const QString &idOrCode) const;
    std::optional<QString> linkedTrackIdUnlocked(const QString &sessionId) const;
    Track &addUnlocked(const Handoff &handoff);

    const Clock &m_clock;
    mutable std::mutex m_lock;
    QMap<QString, Track> m_tracks; // by id
    quint16 m_counter = 0;
};

CASES(SessionTrackRegistry::Kind, {LivePaste, u"live_paste"}, {Sidecar, u"sidecar"}, {Orchestrator, u"orchestrator"},
      {Discovered, u"discovered"}, {Other, u"other"})
CASES(SessionTrackRegistry::TrackStatus, {Running, u"running", u"running"}, {Waiting, u"waiting", u"needs you"},
      {Done, u"done", u"done"}, {Error, u"error", u"error"}, {Idle, u"idle", u"idle"})

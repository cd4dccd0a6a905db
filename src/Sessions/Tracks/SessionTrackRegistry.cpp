/*
 * Keeps one record per piece of agent work in a map guarded by one mutex, and finds it again by
 * code, id or linked session. Public methods that touch the map take the lock and then call the
 * Unlocked helpers; the mutex is not recursive, so a helper must not lock, nor call a public
 * method that does. Hand-offs and orchestrator runs add a track or renew one, and mark records how
 * it goes. With each list of cards, syncDiscovered adds tracks for busy sessions, brings the live
 * status up to date and drops expired tracks.
 */
#include "Sessions/Tracks/SessionTrackRegistry.h"

#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Track = SessionTrackRegistry::Track;

namespace {

/// Until then the hand-off's own watch tells how the order goes: the agent's card may not show it yet.
constexpr auto handoffSettlesAfter = 30s;
// Both lifetimes count from updatedAt, which a sync renews only for discovered tracks whose card
// is busy.
constexpr auto discoveredLifetime = 20min;
constexpr auto handoffLifetime = 6h;

// Negative if the clock was set back behind updatedAt; such a track neither settles nor expires.
std::chrono::milliseconds age(const Track &track, const QDateTime &now)
{
    return std::chrono::milliseconds(track.updatedAt.msecsTo(now));
}

} // namespace

SessionTrackRegistry &SessionTrackRegistry::shared()
{
    return Platform::current().shared<SessionTrackRegistry>();
}

// The clock is held by reference, so it has to outlive the registry.
SessionTrackRegistry::SessionTrackRegistry() : m_clock(*Platform::current().clock) {}

// Gives a copy, since a pointer into the map is good only while the lock is held.
std::optional<Track> SessionTrackRegistry::track(const QString &idOrCode) const
{
    const std::lock_guard lock(m_lock);
    const Track *found = trackUnlocked(idOrCode);
    return found ? std::optional(*found) : std::nullopt;
}

// Tries three keys in turn: the text as an id, as a code, and as the id of a linked session.
// "bh-00a1" loses its prefix, becomes "bh:00A1" and matches at the second. The caller must hold
// the lock.
const Track *SessionTrackRegistry::trackUnlocked(const QString &idOrCode) const
{
    const QString text = idOrCode.trimmed();
    const QString code = text.startsWith("BH-"_L1, Qt::CaseInsensitive) ? text.sliced(3) : text;
    for (const QString &id : {text, QString("bh:"_L1 + code.toUpper()), linkedTrackIdUnlocked(text).value_or(u""_s)}) {
        if (const auto found = m_tracks.constFind(id); found != m_tracks.cend())
            return &*found;
    }
    return nullptr;
}

// A session can have several tracks, as new work after a finished order gets its own. The latest
// created wins; at equal times, the one with the greater id, because the map is walked in key
// order.
std::optional<QString> SessionTrackRegistry::linkedTrackIdUnlocked(const QString &sessionId) const
{
    const Track *newest = nullptr;
    for (const Track &track : m_tracks) {
        if (track.linkedSessionId == sessionId && (!newest || track.createdAt >= newest->createdAt))
            newest = &track;
    }
    return newest ? std::optional(newest->id) : std::nullopt;
}

// Takes the lock through track, so it must not be called with the lock held. An unknown code comes
// back as it was given, untrimmed.
QString SessionTrackRegistry::expandQuery(const QString &query) const
{
    const QString text = query.trimmed();
    if (!text.startsWith("bh:"_L1) && !text.startsWith("BH-"_L1, Qt::CaseInsensitive))
        return query;
    const std::optional<Track> found = track(text);
    return found ? found->linkedSessionId.value_or(found->label) : query;
}

Track &SessionTrackRegistry::addUnlocked(const Handoff &handoff)
{
    // After 0xFFFF comes 1, so the code 0000 is not given out. A counter of 161 gives "00A1".
    m_counter = m_counter == 0xFFFF ? 1 : m_counter + 1;
    const QString code = QString::asprintf("%04X", m_counter);
    const QString id = "bh:"_L1 + code;
    const QDateTime now = m_clock.now();
    // The track starts without a mark and with live at its default, Running. The reference leads
    // into the map, so callers copy the track before the lock is released.
    return m_tracks[id] = Track{.id = id,
                                .shortCode = code,
                                .kind = handoff.kind,
                                .label = handoff.label.isEmpty() ? handoff.source : handoff.label,
                                .source = handoff.source,
                                .linkedSessionId = handoff.linkedSessionId,
                                .task = handoff.task,
                                .createdAt = now,
                                .updatedAt = now,
                                .lastDetail = handoff.detail,
                                .cwd = handoff.cwd};
}

Track SessionTrackRegistry::registerHandoff(const Handoff &handoff)
{
    const std::lock_guard lock(m_lock);
    const auto id = handoff.linkedSessionId ? linkedTrackIdUnlocked(*handoff.linkedSessionId) : std::nullopt;
    if (!id)
        return addUnlocked(handoff);
    Track &track = m_tracks[*id];
    // Finished, failed and idle tracks are left as they are, and the new order gets a code of its
    // own.
    if (track.status() != TrackStatus::Running && track.status() != TrackStatus::Waiting)
        return addUnlocked(handoff);

    // The id, code, source, folder and creation time stay. The new updatedAt also restarts the
    // time during which syncDiscovered leaves a pasted hand-off alone.
    track.kind = handoff.kind;
    if (!handoff.label.isEmpty())
        track.label = handoff.label;
    track.task = handoff.task;
    track.mark.reset();
    track.updatedAt = m_clock.now();
    track.lastDetail = handoff.detail;
    return track;
}

Track SessionTrackRegistry::registerOrchestrator(const QString &runId, const QString &task, const QString &cwd)
{
    const std::lock_guard lock(m_lock);
    const QString sessionId = "vessa:"_L1 + runId;
    // A run registered again keeps its code, label and any mark; only the task, folder and time
    // change.
    if (const auto id = linkedTrackIdUnlocked(sessionId)) {
        Track &track = m_tracks[*id];
        track.task = task;
        track.cwd = cwd;
        track.updatedAt = m_clock.now();
        return track;
    }
    const QString folder = Paths::lastComponent(cwd);
    return addUnlocked({.kind = Kind::Orchestrator,
                        .label = folder.isEmpty() ? u"Orchestrator"_s : folder,
                        .source = u"vessa"_s,
                        .linkedSessionId = sessionId,
                        .task = task,
                        .cwd = cwd});
}

void SessionTrackRegistry::mark(const QString &trackId, TrackStatus status, const QString &detail)
{
    const std::lock_guard lock(m_lock);
    const auto track = m_tracks.find(trackId);
    if (track == m_tracks.end())
        return;
    // Running and Idle go into live, which a later sync may overwrite. The others become a mark,
    // which outranks live until it is reset. An unknown id changes nothing.
    if (status == TrackStatus::Running || status == TrackStatus::Idle) {
        track->live = status;
        track->mark.reset();
    } else {
        track->mark = status;
    }
    track->updatedAt = m_clock.now();
    if (!detail.isEmpty())
        track->lastDetail = Text::first(detail, 160);
}

void SessionTrackRegistry::syncDiscovered(const QList<AgentSession> &cards)
{
    const std::lock_guard lock(m_lock);
    const QDateTime now = m_clock.now();
    QSet<QString> busyIDs;
    for (const AgentSession &card : cards) {
        if (!card.isBusy() || card.isPersonaCard() || card.isSubagent())
            continue;
        busyIDs << card.id;
        // A track of any kind will do, so a session with a hand-off gets no discovered track
        // beside it.
        if (!linkedTrackIdUnlocked(card.id)) {
            addUnlocked({.kind = Kind::Discovered,
                         .label = card.projectName,
                         .source = card.source,
                         .linkedSessionId = card.id,
                         .cwd = card.cwd});
        }
    }

    for (Track &track : m_tracks) {
        const bool followsCard =
            track.kind == Kind::Discovered || (track.kind == Kind::LivePaste && age(track, now) >= handoffSettlesAfter);
        if (!followsCard)
            continue;
        const bool isBusy = track.linkedSessionId && busyIDs.contains(*track.linkedSessionId);
        const bool isNewest = isBusy && linkedTrackIdUnlocked(*track.linkedSessionId) == track.id;
        track.live = isNewest ? TrackStatus::Running : TrackStatus::Idle; // an agent works at its newest order
        // An agent at work again has its answer, so Waiting goes; Done and Error marks stay.
        if (isBusy && track.mark == TrackStatus::Waiting)
            track.mark.reset();
        if (isBusy && track.kind == Kind::Discovered)
            track.updatedAt = now;
    }
    // Runs after the renewal above, so a busy discovered track is kept. One last seen busy 21
    // minutes ago goes, while a hand-off of that age stays.
    m_tracks.removeIf([&](const QMap<QString, Track>::iterator &track) {
        return age(*track, now) > (track->kind == Kind::Discovered ? discoveredLifetime : handoffLifetime);
    });
}

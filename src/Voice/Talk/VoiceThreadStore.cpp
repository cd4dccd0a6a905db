/*
 * Keeps the current talk thread in memory and in a file that outlasts the program. `record` adds a
 * turn, but first lets `closeIfIdle` replace a thread that was silent too long and leave a handoff
 * about it. `closeIfIdle` doesn't save, so its callers do. The file is written in the background
 * from a copy of the thread.
 */
#include "Voice/Talk/VoiceThreadStore.h"

#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/JsonFile.h"
#include "Platform/Text.h"

#include <QUuid>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Thread = VoiceThreadStore::Thread;

constexpr auto idleTime = 1800s;
constexpr qsizetype mostTurns = 24;
constexpr qsizetype longestTurn = 16'000; // whole answers, since "explain step 9" should work after a restart too

Thread Thread::startingAt(const QDateTime &now)
{
    return {.id = QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper(),
            .title = u"Talk"_s,
            .kind = Cases::rawValue(VoiceThreadPolicy::Kind::Command),
            .startedAt = now,
            .lastTurnAt = now};
}

std::optional<Thread> Thread::fromJson(const QJsonObject &object)
{
    Thread thread;
    QString startedAt, lastTurnAt;
    QList<QJsonObject> turns;
    // If any read fails here or below, the whole thread is given up rather than loaded in part,
    // and the constructor starts a new one.
    if (!Json::read(object, "id"_L1, thread.id, "title"_L1, thread.title, "kind"_L1, thread.kind, "startedAt"_L1,
                    startedAt, "lastTurnAt"_L1, lastTurnAt, "userTurns"_L1, thread.userTurns, "firstUser"_L1,
                    thread.firstUser, "turns"_L1, turns))
        return std::nullopt;
    for (const QJsonObject &stored : std::as_const(turns)) {
        // The turn is read straight into the list. The reference holds only until the next
        // `emplace_back`, which may move the elements.
        VoiceThreadPolicy::Turn &turn = thread.turns.emplace_back();
        if (!Json::read(stored, "role"_L1, turn.role, "text"_L1, turn.text))
            return std::nullopt;
    }
    thread.startedAt = QDateTime::fromString(startedAt, Qt::ISODate);
    thread.lastTurnAt = QDateTime::fromString(lastTurnAt, Qt::ISODate);
    return thread.startedAt.isValid() && thread.lastTurnAt.isValid() ? std::optional(thread) : std::nullopt;
}

QJsonObject Thread::toJson() const
{
    QJsonArray stored;
    for (const VoiceThreadPolicy::Turn &turn : turns)
        stored << QJsonObject{{"role"_L1, turn.role}, {"text"_L1, turn.text}};
    // Times are written in UTC, so they name the same instant after a change of time zone. This
    // format drops the milliseconds.
    return {{"id"_L1, id},
            {"title"_L1, title},
            {"kind"_L1, kind},
            {"startedAt"_L1, startedAt.toUTC().toString(Qt::ISODate)},
            {"lastTurnAt"_L1, lastTurnAt.toUTC().toString(Qt::ISODate)},
            {"userTurns"_L1, userTurns},
            {"firstUser"_L1, firstUser},
            {"turns"_L1, stored}};
}

VoiceThreadStore::VoiceThreadStore()
    : VoiceThreadStore(BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/voice-thread.json"_L1,
                       Platform::current().clock->now())
{
}

VoiceThreadStore::VoiceThreadStore(const QString &path, const QDateTime &now)
    : m_path(path), m_current(JsonFile::load<Thread>(path).value_or(Thread::startingAt(now)))
{
    QList<VoiceThreadPolicy::Turn> &turns = m_current.turns;
    // Goes back from the newest turn, past the notes that leave a question open. If that ends at a
    // user turn, the question never got its answer: "user, tool note" counts as unanswered, "user,
    // assistant" doesn't, nor does "user, other note".
    const auto last = std::find_if_not(turns.crbegin(), turns.crend(), [](const VoiceThreadPolicy::Turn &turn) {
        return turn.role == "note"_L1
            && (turn.text.startsWith(VoiceThreadPolicy::noteOnWork)
                || turn.text.startsWith(VoiceThreadPolicy::noteOnCard));
    });
    // An empty list, or one with such notes alone, has no turn to look at. Appending may
    // invalidate `last`, so it isn't used after this.
    if (last != turns.crend() && last->role == "user"_L1)
        turns << VoiceThreadPolicy::Turn{u"note"_s, u"the program ended before this was answered"_s};
    // A snapshot that includes the closing note. `record` adds nothing to it, and it is emptied
    // when the thread closes or is forgotten.
    m_earlier = turns;
}

VoiceThreadStore &VoiceThreadStore::shared()
{
    return Platform::current().shared<VoiceThreadStore>();
}

void VoiceThreadStore::record(const QString &role, const QString &text, const QDateTime &now)
{
    const QString said = text.trimmed();
    if (said.isEmpty())
        return;
    if (role != "note"_L1) // a note belongs to the thread before the silence
        closeIfIdle(now);
    // Both values are kept apart from the turns, because the list below is cut: after 30 user
    // turns the count is 30, though only 24 turns are left, and the title still comes from the
    // first one.
    if (role == "user"_L1) {
        ++m_current.userTurns;
        if (m_current.firstUser.isEmpty())
            m_current.firstUser = said;
    }
    m_current.turns << VoiceThreadPolicy::Turn{role, Text::first(said, longestTurn)};
    m_current.turns = m_current.turns.last(std::min(m_current.turns.size(), mostTurns));
    // Notes count as well, so they also restart the idle time.
    m_current.lastTurnAt = now;

    const VoiceThreadPolicy::Kind kind = VoiceThreadPolicy::kind(m_current.userTurns);
    m_current.kind = Cases::rawValue(kind);
    m_current.title = VoiceThreadPolicy::title(m_current.firstUser, kind);
    save();
}

void VoiceThreadStore::forget(const QDateTime &now)
{
    m_current = Thread::startingAt(now);
    m_earlier.clear();
    // A pending handoff quotes the conversation, so it has to go too.
    m_pendingHandoff.reset();
    save();
}

std::optional<VoiceThreadStore::Handoff> VoiceThreadStore::rotateIfNeeded(const QDateTime &now)
{
    closeIfIdle(now);
    save();
    return m_pendingHandoff;
}

void VoiceThreadStore::closeIfIdle(const QDateTime &now)
{
    // A silence of exactly 1800 seconds already closes the thread.
    if (now - m_current.lastTurnAt < idleTime)
        return;
    const VoiceThreadPolicy::Kind kind = VoiceThreadPolicy::kind(m_current.userTurns);
    // The handoff must be built before `m_current` is replaced. It overwrites an earlier one that
    // nobody has taken.
    m_pendingHandoff = Handoff{VoiceThreadPolicy::title(m_current.firstUser, kind), kind,
                               VoiceThreadPolicy::handoffNote(m_current.turns)};
    m_current = Thread::startingAt(now);
    m_earlier.clear();
}

void VoiceThreadStore::save()
{
    // The job captures copies, so it doesn't share `m_current` with the main thread, which may
    // change it meanwhile.
    m_writer.submit([path = m_path, thread = m_current] {
        return JsonFile::save(path, thread, {.readers = Files::Readers::OwnerOnly});
    });
}

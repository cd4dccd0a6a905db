#pragma once

#include "Platform/Storage/BackgroundWriter.h"
#include "Voice/Talk/VoiceThreadPolicy.h"

#include <QDateTime>
#include <QJsonObject>

/// What the user and the assistant have said to each other on this machine since the last long silence. Main thread
/// only; the file is written on another.
class VoiceThreadStore
{
public:
    using Handoff = VoiceThreadPolicy::Handoff;

    struct Thread
    {
        QString id;
        QString title;
        QString kind;
        QDateTime startedAt;
        QDateTime lastTurnAt;
        int userTurns = 0;
        QString firstUser;
        QList<VoiceThreadPolicy::Turn> turns; ///< the newest ones

        bool operator==(const Thread &) const = default;

        static Thread startingAt(const QDateTime &now);
        static std::optional<Thread> fromJson(const QJsonObject &object);
        QJsonObject toJson() const;
    };

    VoiceThreadStore();
    /// Reads the file at `path`.
    VoiceThreadStore(const QString &path, const QDateTime &now);
    static VoiceThreadStore &shared();

    void record(const QString &role, const QString &text, const QDateTime &now);
    /// Forgets the conversation, also in the file.
    void forget(const QDateTime &now);
    /// Closes a thread that has been idle too long. The handoff stays pending until it is taken.
    std::optional<Handoff> rotateIfNeeded(const QDateTime &now);
    std::optional<Handoff> takePendingHandoff() { return std::exchange(m_pendingHandoff, {}); }

    const Thread &currentThread() const { return m_current; }
    /// The part of the thread from before the last start of the program, which the chat doesn't have.
    const QList<VoiceThreadPolicy::Turn> &earlierTurns() const { return m_earlier; }
    const std::optional<Handoff> &peekPendingHandoff() const { return m_pendingHandoff; }

private:
    void closeIfIdle(const QDateTime &now);
    void save();

    QString m_path;
    Thread m_current;
    QList<VoiceThreadPolicy::Turn> m_earlier;
    std::optional<Handoff> m_pendingHandoff;
    BackgroundWriter m_writer{QStringLiteral("The last words of the talk")};
};

#pragma once

#include "Platform/Storage/BackgroundWriter.h"
#include "Sessions/AgentSession.h"

#include <QHash>
#include <QJsonObject>
#include <QSet>

/// How the user has tidied the island: hidden cards and projects, and titles of their own. Safe from any thread.
class SessionIslandPrefs
{
public:
    struct Snapshot
    {
        QSet<QString> hiddenIds;
        QHash<QString, QString> customTitles; ///< by card id
        QSet<QString> hiddenProjects; ///< by `SessionIslandPrefsPolicy::projectKey`

        static std::optional<Snapshot> fromJson(const QJsonObject &object);
        QJsonObject toJson() const;
    };

    static SessionIslandPrefs &shared();
    SessionIslandPrefs();

    Snapshot snapshot() const;
    /// Grows with every request that names something, also if that changes nothing.
    qint64 revision() const;

    /// Returns how many were not hidden before.
    int hide(const QStringList &sessionIds);
    void hideProject(const QString &project);
    /// Returns how many were hidden. Hidden projects stay hidden.
    int unhide(const QStringList &sessionIds);
    /// False if the project was not hidden.
    bool unhideProject(const QString &key);
    void clearAllHidden();

    /// A blank title gives the card its own back.
    void setCustomTitle(const QString &sessionId, const QString &title);
    /// The name that the user has given it, if any.
    QString givenTitle(const AgentSession &card) const;
    QString displayTitle(const AgentSession &card) const;
    /// "Claude in lantern"
    QString agentTitle(const AgentSession &card) const;

private:
    void change(const std::function<void()> &edit);

    const QString m_path;
    mutable std::mutex m_lock;
    Snapshot m_snapshot;
    qint64 m_revision = 0;
    BackgroundWriter m_writer{QStringLiteral("Names and hidden cards of sessions")};
};

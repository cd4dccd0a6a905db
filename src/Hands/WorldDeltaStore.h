#pragma once

#include <QDateTime>
#include <QList>
#include <QMap>

/// What one skill that succeeded has changed.
struct WorldDelta
{
    QString skillId;
    QString summary;
    QMap<QString, QString> artifacts;
    QMap<QString, QString> evidence;
    QDateTime at;

    bool operator==(const WorldDelta &) const = default;
};

/// The latest of them since the program started. It belongs to the main thread.
class WorldDeltaStore
{
public:
    static WorldDeltaStore &shared();

    void append(const WorldDelta &delta);
    /// The oldest first.
    QList<WorldDelta> recent(qsizetype limit) const { return m_deltas.last(std::min(limit, m_deltas.size())); }

private:
    QList<WorldDelta> m_deltas;
};

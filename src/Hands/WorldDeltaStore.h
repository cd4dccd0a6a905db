#pragma once

#include <QList>
#include <QString>

/// What one skill that succeeded has changed.
struct WorldDelta
{
    QString skillId;
    QString summary;
};

/// The latest changes by skills since the program started. It belongs to the main thread.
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

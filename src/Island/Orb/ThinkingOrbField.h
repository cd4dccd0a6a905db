#pragma once

#include "Island/Orb/ThinkingOrbEngine.h"

#include <QImage>

class QPainter;

struct ThinkingOrbExplode
{
    QPointF origin; ///< from the orb's centre
    double startedAt;
    quint64 seed;
};

/// All that an orb shows: ambient spheres, one for each agent, and the bursts of those that left. Times are seconds.
class ThinkingOrbField
{
public:
    double size = 0;
    double speed = 1;

    const QStringList &agentIDs() const { return m_agentIDs; }
    /// The spheres of agents that are gone burst where they were, one after the other.
    void setAgentIDs(const QStringList &ids, double now);

    /// The time until the last burst is over; 0 without any.
    double secondsOfBursts(double now) const;

    QImage picture(double now, double pixelRatio) const;

private:
    void paint(QPainter &painter, double now) const;
    QList<ThinkingOrbEngine::AgentDot> agentDots(double now) const;

    QStringList m_agentIDs;
    QList<ThinkingOrbExplode> m_explosions;
};

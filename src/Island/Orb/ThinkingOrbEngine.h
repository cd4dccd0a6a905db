#pragma once

#include <QStringList>

/// Where the orb's spheres are at time `t`. The same identifier always gets the same orbit.
namespace ThinkingOrbEngine {

struct AgentDot
{
    QString id;
    double x; ///< from the orb's centre
    double y;
    double r;
    double a; ///< opacity
    double depth; ///< 0 far, 1 near
};

/// The five small spheres that are always there.
QStringList idleThinkingIDs();

quint64 agentHash(const QString &id);
double agentHash01(const QString &id);

QList<AgentDot> agentDots(const QStringList &ids, double size, double t, double radiusScale);

} // namespace ThinkingOrbEngine

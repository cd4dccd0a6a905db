#pragma once

#include <QPointF>

class QPainter;

namespace ThinkingOrbPaint {

/// An agent's sphere has a bluish ring.
enum class Emphasis { Ambient, Agent };

void sphere(QPainter &painter, QPointF center, double radius, double opacity, Emphasis emphasis);
/// A sphere that bursts into sparks while `progress` goes from 0 to 1.
void explode(QPainter &painter, QPointF origin, double progress, quint64 seed);

} // namespace ThinkingOrbPaint

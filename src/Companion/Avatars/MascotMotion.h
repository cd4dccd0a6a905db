#pragma once

#include <QPolygonF>

#include <optional>

/// The mascot's springs, blink and tilt. Lengths are in its square of 100 × 100, times in seconds.
struct MascotMotion
{
    QPointF eyes, body, eyeVelocity, bodyVelocity;
    double clock = 0; ///< runs only while the mascot is active
    std::optional<double> lastTime;
    QPointF lastTarget;
    double lastActivity = 0; ///< by `clock`, when the target last changed
    bool holdsBreath = false; ///< set while the mascot rests, since breathing needs frames all the time
    double breath = 0; ///< the seconds that it has breathed

    bool operator==(const MascotMotion &) const = default;

    void advance(double time, QPointF target, bool isActive);
    /// In degrees.
    double idleTilt() const;
    double blinkScale() const;
    /// Whether the mascot can rest in this pose: eyes open, head upright, springs still.
    bool isCalm() const;
    /// In seconds, from a calm pose.
    double timeToNextBlinkOrGlance() const;

    /// Slides a point over the ball of the face as the gaze turns it.
    static QPointF project(QPointF point, QPointF gaze, bool isFlower);
    static double eyeCentre(int index) { return index == 0 ? 41.5 : 58.5; }
    /// An open arch for a happy eye, otherwise a capsule.
    static QPolygonF eyeOutline(int index, bool isHappy);
};

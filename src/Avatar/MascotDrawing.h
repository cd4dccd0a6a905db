#pragma once

#include "Companion/Avatars/MascotMotion.h"
#include "Island/AgentStatus.h"
#include "Settings/Avatars/MascotAppearance.h"

class QPainter;

/// One frame of the mascot.
struct MascotDrawing
{
    MascotAppearance appearance;
    AgentStatus status = AgentStatus::Idle;
    std::optional<MascotMotion> motion; ///< empty for a still picture
    QPointF previewGaze; ///< for a still picture
    double speechLevel = 0;

    /// Paints into the largest square in the middle of `size`.
    void paint(QPainter &painter, QSizeF size) const;

private:
    void poseBody(QPainter &painter) const;
    void paintEye(QPainter &painter, int index, const QColor &ink) const;
    void paintMouth(QPainter &painter, const QColor &ink) const;
    MascotAppearance::Expression eyeStyle() const;
    QPointF gaze() const;
    QPointF onFace(QPointF point) const;
    double level() const;
};

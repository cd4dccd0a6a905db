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
    std::optional<MascotMotion> motion; ///< none for a still picture
    QPointF previewGaze; ///< of a still picture
    double speechLevel = 0;

    /// Into the square in the middle of that size.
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

#pragma once

#include "Companion/Avatars/CompanionLookPolicy.h"
#include "Platform/Published.h"

/// Where the mascot looks.
class MascotLookStore : public QObject
{
    Q_OBJECT
    PUBLISHED(QPointF, point, setPoint)
    PUBLISHED(bool, isTracking, setIsTracking)

public:
    static MascotLookStore &shared();

    QPointF islandPoint, hudPoint;
    /// Where the faces are on the desktop; of no size while they are not shown.
    Frame islandAnchor, hudAnchor;

    void update(CompanionLookPolicy::Anchor anchor, QPointF gaze);
    void reset();

    /// Also wakes a mascot that has come to rest.
    Q_SIGNAL void gazeMoved(CompanionLookPolicy::Anchor anchor);
};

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
    /// Where the HUD's face last came to rest.
    Frame hudAnchor;

    void update(CompanionLookPolicy::Anchor anchor, QPointF gaze);
    void reset();
};

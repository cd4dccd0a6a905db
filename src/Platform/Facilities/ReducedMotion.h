#pragma once

#include "Platform/Published.h"

#include <QObject>

/// The desktop's setting that nothing moves without need.
class ReducedMotion : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, isOn, setIsOn)

public:
    static ReducedMotion &shared();
};

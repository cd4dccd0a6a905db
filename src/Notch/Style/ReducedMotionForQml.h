/*
 * Gives QML the shared ReducedMotion as a singleton that stays owned by C++, so the engine never
 * deletes it.
 */
#pragma once

#include "Platform/Facilities/ReducedMotion.h"

#include <QQmlEngine>

struct ReducedMotionForQml
{
    Q_GADGET
    QML_FOREIGN(ReducedMotion)
    QML_NAMED_ELEMENT(ReducedMotion)
    QML_SINGLETON

public:
    static ReducedMotion *create(QQmlEngine *, QJSEngine *)
    {
        QJSEngine::setObjectOwnership(&ReducedMotion::shared(), QJSEngine::CppOwnership);
        return &ReducedMotion::shared();
    }
};

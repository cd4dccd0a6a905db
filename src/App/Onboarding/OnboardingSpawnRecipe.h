#pragma once

#include "App/Onboarding/CodingSurfacePolicy.h"

/// What the launch check opens, and the shell line that is to answer "pong" there.
struct OnboardingSpawnRecipe
{
    QString appName;
    QString command; ///< never holds a single quotation mark
    bool isIDE = false;

    static OnboardingSpawnRecipe make(CodingSurfaceKind surface, const QString &ide, const QString &tui,
                                      const QString &provider, const QList<OnboardingNeighbor> &detected);
};

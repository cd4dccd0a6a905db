#pragma once

#include "Platform/Published.h"

/// Where the user is in the first-run setup. Nothing presents the setup yet.
class OnboardingCoordinator : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, isPresented, setIsPresented)
    PUBLISHED(bool, isSessionsDrillActive, setIsSessionsDrillActive)

public:
    enum class TutorialDrill { TypePaste, TalkConfirm, Sessions, HoverMinimize };

    static OnboardingCoordinator &shared();

    void markDrillComplete(TutorialDrill drill);
};

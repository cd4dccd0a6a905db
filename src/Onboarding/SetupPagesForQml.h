#pragma once

#include "App/Onboarding/Steps/BrainStepPage.h"
#include "App/Onboarding/Steps/DoneStepPage.h"
#include "App/Onboarding/Steps/PermissionStepPage.h"
#include "App/Onboarding/Steps/SetupFramePage.h"
#include "App/Onboarding/Steps/ShortcutsStepPage.h"
#include "App/Onboarding/Steps/SpawnStepPage.h"
#include "App/Onboarding/Steps/SurfaceStepPage.h"
#include "App/Onboarding/Steps/TutorialStepPage.h"
#include "App/Onboarding/Steps/VoiceEngineStepPage.h"
#include "App/Onboarding/Steps/VoiceSamplesStepPage.h"
#include "Notch/Settings/SettingsPagesForQml.h"

PAGE_FOR_QML(BrainStepPage)
PAGE_FOR_QML(DoneStepPage)
PAGE_FOR_QML(PermissionStepPage)
PAGE_FOR_QML(SetupFramePage)
PAGE_FOR_QML(ShortcutsStepPage)
PAGE_FOR_QML(SpawnStepPage)
PAGE_FOR_QML(SurfaceStepPage)
PAGE_FOR_QML(TutorialStepPage)
PAGE_FOR_QML(VoiceEngineStepPage)
PAGE_FOR_QML(VoiceSamplesStepPage)

/// Written out: the build runs `moc` only on a file in which it sees one of its macros.
struct NeighborRowForQml
{
    Q_GADGET
    QML_FOREIGN(NeighborRow)
    QML_VALUE_TYPE(neighborRow)
};

#pragma once

#include "App/Settings/Setup/BrainStepPage.h"
#include "App/Settings/Setup/DoneStepPage.h"
#include "App/Settings/Setup/PermissionStepPage.h"
#include "App/Settings/Setup/SetupFramePage.h"
#include "App/Settings/Setup/ShortcutsStepPage.h"
#include "App/Settings/Setup/SpawnStepPage.h"
#include "App/Settings/Setup/SurfaceStepPage.h"
#include "App/Settings/Setup/TutorialStepPage.h"
#include "App/Settings/Setup/VoiceEngineStepPage.h"
#include "App/Settings/Setup/VoiceSamplesStepPage.h"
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

/// Written out, not as a macro: the build runs `moc` only on a file in which it finds one of Qt's macros.
struct NeighborRowForQml
{
    Q_GADGET
    QML_FOREIGN(NeighborRow)
    QML_VALUE_TYPE(neighborRow)
};

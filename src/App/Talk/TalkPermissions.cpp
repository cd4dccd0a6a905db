/*
 * Asks for the permissions at a press of the hotkey and, if the microphone is missing, says so in
 * the status line and in the activity list before returning false.
 */
#include "App/Talk/TalkPermissions.h"

#include "App/Activity/ActivityState.h"
#include "Dictation/Models/PermissionSnapshot.h"
#include "Dictation/PermissionDoctor.h"
#include "Settings/HotkeySettings.h"

using namespace Qt::StringLiterals;

bool TalkPermissions::ensureForPress(ActivityState &activity)
{
    const PermissionSnapshot granted = PermissionDoctor::ensureOnHotkeyPress();
    if (!granted.microphone) {
        activity.setStatusMessage(
            BrillhavenSettings::withHotkeys(u"No microphone found. Connect one, then hold {talk} again."));
        activity.pushActivity(ActivityKind::Error, u"Microphone needed"_s);
    }
    return granted.microphone;
}

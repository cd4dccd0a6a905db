#include "App/Talk/TalkPermissions.h"

#include "App/Activity/ActivityState.h"
#include "App/Copies/InstallPathPolicy.h"
#include "Desktop/AccessibilityGate.h"
#include "Dictation/Models/PermissionSnapshot.h"
#include "Dictation/PermissionDoctor.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

static void ask(ActivityState &activity, const QString &request)
{
    activity.setStatusMessage(request + u' ' + InstallPathPolicy::requestingCopyLine(Platform::current().bundle.path));
}

bool TalkPermissions::ensureForPress(ActivityState &activity)
{
    const bool wasAskedBefore = AccessibilityGate::hasPrompted();
    const PermissionSnapshot granted = PermissionDoctor::ensureOnHotkeyPress({.accessibility = true});
    if (!granted.microphone) {
        ask(activity, u"Allow Microphone for Brillhaven, then hold Right ⌘ again."_s);
        activity.pushActivity(ActivityKind::Error, u"Microphone needed"_s,
                              InstallPathPolicy::shownPath(Platform::current().bundle.path));
    } else if (!granted.accessibility) {
        ask(activity,
            wasAskedBefore ? u"Enable Brillhaven in Privacy → Accessibility (toggle on), then hold Right ⌘."_s
                           : u"Allow Accessibility for Brillhaven (global Right ⌘ + paste)."_s);
        activity.pushActivity(ActivityKind::Lifecycle, u"Accessibility needed"_s, AccessibilityGate::statusLine());
    }
    return granted.microphone;
}

void TalkPermissions::ensureForArming(ActivityState &activity)
{
    const PermissionSnapshot granted = PermissionDoctor::ensureOnHotkeyPress({.accessibility = true, .speech = true});
    if (!granted.microphone)
        ask(activity, u"Allow Microphone for Brillhaven."_s);
    else if (!granted.accessibility)
        ask(activity, u"Allow Accessibility for Brillhaven (global Right ⌘)."_s);
}

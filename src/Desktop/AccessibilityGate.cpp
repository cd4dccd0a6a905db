/*
 * Asks the platform for the accessibility permission and words the answer for the user; nothing is
 * kept, so each call sees the present state.
 */
#include "Desktop/AccessibilityGate.h"

#include "Platform/BrillhavenIdentity.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

bool AccessibilityGate::isTrusted()
{
    return Platform::current().permissions->isGranted(Permission::Accessibility);
}

QString AccessibilityGate::statusLine()
{
    return isTrusted() ? u"Accessibility: granted (no setup needed)"_s
                       : "Accessibility: not granted for "_L1 + appIdentity();
}

QString AccessibilityGate::appIdentity()
{
    const Bundle &bundle = Platform::current().bundle;
    // Without an identifier the built-in one stands in, and without an executable the bundle's
    // path.
    return (bundle.identifier.isEmpty() ? BrillhavenIdentity::bundleID : bundle.identifier) + " @ "_L1
        + (bundle.executable.isEmpty() ? bundle.path : bundle.executable);
}

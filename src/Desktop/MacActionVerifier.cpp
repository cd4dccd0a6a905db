/*
 * Records which application is in front and whether accessibility access is granted, as named
 * texts to go with an action's result.
 */
#include "Desktop/MacActionVerifier.h"

#include "Desktop/AccessibilityGate.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

MacActionResult::Evidence MacActionVerifier::snapshot()
{
    const auto front = Platform::current().applications->frontmost().value_or(RunningApplication());
    // With no front application both texts are empty, and "?" keeps the two keys in the evidence.
    const auto orUnknown = [](const QString &text) { return text.isEmpty() ? u"?"_s : text; };
    return {{u"frontmostBundle"_s, orUnknown(front.bundleIdentifier)},
            {u"frontmostName"_s, orUnknown(front.name)},
            {u"axTrusted"_s, AccessibilityGate::isTrusted() ? u"true"_s : u"false"_s}};
}

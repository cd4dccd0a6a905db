#include "Desktop/AccessibilityGate.h"

#include "Platform/BrillhavenIdentity.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Platform.h"

#include <atomic>

using namespace Qt::StringLiterals;

namespace {

struct PromptState
{
    std::atomic_bool prompted = false;
    std::atomic_bool settingsOpened = false;
};

struct ActivationObserver : QObject
{
    ActivationObserver()
    {
        connect(Platform::current().applications.get(), &Applications::becameActive, this,
                AccessibilityGate::isTrusted);
    }
};

} // namespace

static PromptState &state()
{
    return Platform::current().shared<PromptState>();
}

static void prompt()
{
    Platform::current().permissions->request(Permission::Accessibility);
}

bool AccessibilityGate::isTrusted()
{
    if (!Platform::current().permissions->isGranted(Permission::Accessibility))
        return false;
    state().prompted = false; // ready for the day when the trust is lost
    state().settingsOpened = false;
    return true;
}

void AccessibilityGate::installActivationObserverIfNeeded()
{
    Platform::current().shared<ActivationObserver>();
}

bool AccessibilityGate::requestUserPromptIfNeeded(Force force)
{
    if (isTrusted())
        return true;
    if (state().prompted.exchange(true) && force == Force::No)
        return false;
    prompt();
    return isTrusted();
}

bool AccessibilityGate::recoverTrustInteractively(OpenSettings openSettings, Force forcePrompt)
{
    if (requestUserPromptIfNeeded(forcePrompt))
        return true;
    if (openSettings == OpenSettings::Yes && !state().settingsOpened.exchange(true))
        openAccessibilitySettings();
    return isTrusted();
}

bool AccessibilityGate::repromptForSetup()
{
    prompt();
    openAccessibilitySettings();
    return isTrusted();
}

void AccessibilityGate::openAccessibilitySettings()
{
    for (const QString &address :
         {u"x-apple.systempreferences:com.apple.preference.security?Privacy_Accessibility"_s,
          u"x-apple.systempreferences:com.apple.settings.PrivacySecurity.extension?Privacy_Accessibility"_s,
          u"x-apple.systempreferences:com.apple.preference.security?Privacy"_s}) {
        if (Platform::current().opener->open(QUrl(address)))
            return;
    }
}

QString AccessibilityGate::statusLine()
{
    return isTrusted() ? u"Accessibility: granted (no setup needed)"_s
                       : "Accessibility: not granted for "_L1 + appIdentity();
}

QString AccessibilityGate::appIdentity()
{
    const Bundle &bundle = Platform::current().bundle;
    return (bundle.identifier.isEmpty() ? BrillhavenIdentity::bundleID : bundle.identifier) + " @ "_L1
        + (bundle.executable.isEmpty() ? bundle.path : bundle.executable);
}

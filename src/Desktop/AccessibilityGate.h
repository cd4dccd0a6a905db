#pragma once

#include "Platform/Force.h"

#include <QString>

/// Whether this process may read and steer other applications. Unless forced, the user is asked once in a run, and
/// again only after the trust was had and lost. Each truth that is returned says whether it is trusted afterwards.
namespace AccessibilityGate {

enum class OpenSettings { No, Yes };

bool isTrusted();
/// From now on the trust is probed whenever the program becomes active.
void installActivationObserverIfNeeded();

bool requestUserPromptIfNeeded(Force force);
bool recoverTrustInteractively(OpenSettings openSettings, Force forcePrompt);
/// Prompts and opens the settings, whatever came before.
bool repromptForSetup();
void openAccessibilitySettings();

QString statusLine();
/// Tells the user which copy must be trusted.
QString appIdentity();

} // namespace AccessibilityGate

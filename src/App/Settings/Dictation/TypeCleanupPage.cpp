/*
 * Passes two switches through to the shared dictation settings, without a copy in the page. A
 * setter needs no `changed` of its own, since the page follows the settings' signals.
 */
#include "App/Settings/Dictation/TypeCleanupPage.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"

static DictationSettings &settings()
{
    return DictationController::shared().settings();
}

TypeCleanupPage::TypeCleanupPage(AppState &app) : SettingsPage(app)
{
    // A further getter needs its signal in this list, or its view won't be told to read again.
    follow(&settings(), &DictationSettings::cleanupEnabledChanged, &DictationSettings::stripLightFillersChanged);
}

bool TypeCleanupPage::cleanupEnabled() const
{
    return settings().cleanupEnabled();
}

void TypeCleanupPage::setCleanupEnabled(bool isOn)
{
    settings().setCleanupEnabled(isOn);
}

bool TypeCleanupPage::stripLightFillers() const
{
    return settings().stripLightFillers();
}

void TypeCleanupPage::setStripLightFillers(bool isOn)
{
    settings().setStripLightFillers(isOn);
}

#include "moc_TypeCleanupPage.cpp"

/*
 * Makes a setup page follow the shared onboarding coordinator and the hotkeys. The key labels are
 * loaded from the settings on each call, so they show a newly chosen key.
 */
#include "App/Settings/Setup/SetupPage.h"

#include "Settings/HotkeySettings.h"

SetupPage::SetupPage(AppState &app) : SettingsPage(app), m_onboarding(OnboardingCoordinator::shared())
{
    follow(&m_onboarding, &OnboardingCoordinator::changed);
    follow(&HotkeyNotifications::shared(), &HotkeyNotifications::brillhavenHotkeysDidChange);
}

QString SetupPage::typeLabel() const
{
    return BrillhavenSettings::loadHotkey(Hotkey::Type).label;
}

QString SetupPage::talkLabel() const
{
    return BrillhavenSettings::loadHotkey(Hotkey::Talk).label;
}

#include "moc_SetupPage.cpp"

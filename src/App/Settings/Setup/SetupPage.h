#pragma once

#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// The rules and texts of one step of the setup, for as long as it is shown. All answers lie with the coordinator.
class SetupPage : public SettingsPage
{
    Q_OBJECT
    /// As they are saved.
    SHOWN(QString, typeLabel)
    SHOWN(QString, talkLabel)

public:
    explicit SetupPage(AppState &app);

protected:
    OnboardingCoordinator &m_onboarding;
};

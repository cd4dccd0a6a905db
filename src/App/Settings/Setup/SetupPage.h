#pragma once

#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// The rules and texts of one step of the setup, for as long as it is shown. `OnboardingCoordinator` has the answers.
class SetupPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, typeLabel)
    SHOWN(QString, talkLabel)

public:
    explicit SetupPage(AppState &app);

protected:
    OnboardingCoordinator &m_onboarding;
};

/*
 * Takes the initial state of the dismissed warning from the saved settings when constructed.
 */
#include "App/HealthState.h"

#include "App/Settings/IslandSettings.h"

HealthState::HealthState(AppState &app)
    : installPathWarningDismissed(BrillhavenSettings::installPathWarningDismissed()), m_app(app)
{
}

#include "moc_HealthState.cpp"

/*
 * Ties each page to the status line and to the shared signal for changed settings, so that either
 * makes its views read again.
 */
#include "App/Settings/SettingsPage.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/SettingsUIState.h"

SettingsPage::SettingsPage(AppState &app) : m_app(app)
{
    follow(app.activity(), &ActivityState::statusMessageChanged);
    follow(&SettingsUIState::shared(), &SettingsUIState::settingChanged);
}

void SettingsPage::announceChange()
{
    // Sent by the shared state and not by this page, so every living page, this one included, says
    // `changed`.
    Q_EMIT SettingsUIState::shared().settingChanged();
}

void SettingsPage::report(const QString &status)
{
    m_app.activity()->setStatusMessage(status);
}

#include "moc_SettingsPage.cpp"

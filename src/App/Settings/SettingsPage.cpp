#include "App/Settings/SettingsPage.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"

SettingsPage::SettingsPage(AppState &app) : m_app(app)
{
    follow(app.activity(), &ActivityState::statusMessageChanged);
}

void SettingsPage::report(const QString &status)
{
    m_app.activity()->setStatusMessage(status);
}

#include "moc_SettingsPage.cpp"

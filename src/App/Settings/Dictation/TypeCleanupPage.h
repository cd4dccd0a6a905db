/*
 * Lets a view read the two cleanup switches and change them through invokable setters, with no
 * state in the page.
 */
#pragma once

#include "App/Settings/SettingsPage.h"

/// The card "Cleanup quality" of press-to-type.
class TypeCleanupPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(bool, cleanupEnabled)
    SHOWN(bool, stripLightFillers)

public:
    explicit TypeCleanupPage(AppState &app);

    Q_INVOKABLE void setCleanupEnabled(bool isOn);
    Q_INVOKABLE void setStripLightFillers(bool isOn);
};

#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// The card "Cleanup quality" of press-to-type.
class TypeCleanupPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(bool, cleanupEnabled)
    SHOWN(bool, stripLightFillers)
    SHOWN(bool, showCleanupFeedback)
    SHOWN_CONSTANT(QList<SettingsChoice>, enhanceModes)
    SHOWN(QString, enhanceMode)

public:
    explicit TypeCleanupPage(AppState &app);

    Q_INVOKABLE void setCleanupEnabled(bool isOn);
    Q_INVOKABLE void setStripLightFillers(bool isOn);
    Q_INVOKABLE void setShowCleanupFeedback(bool isOn);
    Q_INVOKABLE void selectEnhanceMode(const QString &id);
};

#pragma once

#include "App/Settings/Setup/SetupPage.h"

/// The steps for microphone and accessibility, and the one for both.
class PermissionStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN(bool, hasMicrophone)
    /// There is no device, which no grant would change.
    SHOWN(bool, lacksMicrophone)
    SHOWN(bool, isAccessibilityOn)

public:
    explicit PermissionStepPage(AppState &app);

    /// On a step of its own this goes on once the permission is there.
    Q_INVOKABLE void grantMicrophone();
    Q_INVOKABLE void grantAccessibility();
    Q_INVOKABLE void refreshStatus();

private:
    bool isCombined() const;
    void recheck();
    void refreshConditions();
    void showConditions();
    /// To be called from any thread. The work is dropped if the step has been left by then.
    std::function<void()> later(void (PermissionStepPage::*work)());
};

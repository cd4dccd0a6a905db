#pragma once

#include "App/Settings/Setup/SetupPage.h"

/// The steps about the microphone and accessibility, and the step about both.
class PermissionStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN(bool, hasMicrophone)
    /// No microphone is connected, so a permission would not help.
    SHOWN(bool, lacksMicrophone)
    SHOWN(bool, isAccessibilityOn)

public:
    explicit PermissionStepPage(AppState &app);

    /// The step about the microphone alone goes on by itself once it is granted.
    Q_INVOKABLE void grantMicrophone();
    Q_INVOKABLE void grantAccessibility();
    Q_INVOKABLE void refreshStatus();

private:
    bool isCombined() const;
    void recheck();
    void refreshConditions();
    void showConditions();
    /// A callback for any thread, which has the main thread do the work, unless the user has left the step by then.
    std::function<void()> later(void (PermissionStepPage::*work)());
};

#pragma once

#include "App/Onboarding/Steps/SetupPage.h"

/// The steps that ask for one permission, and the one that asks for all three.
class PermissionStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN(bool, hasMicrophone)
    /// There is no device, which no grant would change.
    SHOWN(bool, lacksMicrophone)
    SHOWN(bool, hasSpeechRecognition)
    SHOWN(bool, hasAccessibility)
    SHOWN_CONSTANT(QString, requestingCopyLine)
    SHOWN_CONSTANT(QString, preferredCopyLine)
    SHOWN_CONSTANT(QString, stuckAfterUpdateBlurb)
    /// Each has a `path` and `isRunning`.
    SHOWN(QVariantList, extraCopies)

public:
    explicit PermissionStepPage(AppState &app);

    /// On a step of their own these two go on once the permission is there.
    Q_INVOKABLE void grantMicrophone();
    Q_INVOKABLE void grantSpeechRecognition();
    Q_INVOKABLE void grantAccessibility();
    Q_INVOKABLE void refreshStatus();
    Q_INVOKABLE void quitExtraCopies();
    Q_INVOKABLE void copyResetCommands();

private:
    bool isCombined() const;
    void recheck();
    void refreshConditions();
    void showConditions();
    /// To be called from any thread. The work is dropped if the step has been left by then.
    std::function<void()> later(void (PermissionStepPage::*work)());
};

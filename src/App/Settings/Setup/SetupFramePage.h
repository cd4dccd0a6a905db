#pragma once

#include "App/Settings/Setup/SetupPage.h"

/// What all steps share: the rail, the header and the footer.
class SetupFramePage : public SetupPage
{
    Q_OBJECT
    SHOWN(bool, isPresented)
    /// The raw value of an `OnboardingStep`.
    SHOWN(QString, step)
    SHOWN(QStringList, crumbs)
    /// The place of the step among the `crumbs`; -1 if it is not on the path.
    SHOWN(int, currentCrumb)
    SHOWN(QString, progressLine)
    SHOWN(QString, title)
    SHOWN(QString, subtitle)

    SHOWN(bool, canProceed)
    SHOWN(QString, proceedExplanation)
    SHOWN(bool, isLastStep)
    SHOWN(bool, offersBack)
    /// Empty if this step can't be skipped on its own.
    SHOWN(QString, skipStepTitle)
    SHOWN(QString, primaryTitle)

public:
    explicit SetupFramePage(AppState &app);

    Q_INVOKABLE void goToCrumb(int index);
    Q_INVOKABLE void back();
    Q_INVOKABLE void skipStep();
    Q_INVOKABLE void skipAll();
    Q_INVOKABLE void primaryAction();
};

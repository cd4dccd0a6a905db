#pragma once

#include "Dictation/DictationSurfaces.h"

#include <QObject>

class AppState;
class OnboardingCoordinator;

/// Joins the setup to the launch, to dictation and to the brain, for as long as this object lives.
class OnboardingWiring : public QObject, private DictationWizard
{
public:
    explicit OnboardingWiring(AppState &app);
    ~OnboardingWiring() override;

    /// BRILLHAVEN_SETUP=full asks for the long path, and BRILLHAVEN_SETUP=done marks the setup as finished.
    void scheduleOnboardingPresentation();

private:
    bool isWizardTutorialOpen() const override;
    bool isWizardTypePasteDrillActive() const override;
    QString tutorialDraft() const override;
    void setTutorialDraft(const QString &text) override;
    void evaluateTypePasteDrillCompletion() override;
    bool isTalkConfirmDrillActive() const override;
    void setTutorialTalkDraft(const QString &text) override;
    void ingestTalkDrillTranscript(const QString &text) override;

    AppState &m_app;
    OnboardingCoordinator &m_onboarding;
};

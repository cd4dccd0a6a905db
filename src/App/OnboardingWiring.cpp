/*
 * Connects the shared setup coordinator to the rest of the program. Dictation reaches it through
 * the wizard interface, whose methods here pass straight on to the coordinator; a change of the
 * house brain makes the brain state read its settings and check its health again. At launch it
 * also decides whether the setup is to appear.
 */
#include "App/OnboardingWiring.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/SetupWizard.h"
#include "Dictation/DictationController.h"
#include "Platform/Platform.h"

using namespace std::chrono_literals;

constexpr auto presentationDelay = 800ms;

OnboardingWiring::OnboardingWiring(AppState &app) : m_app(app), m_onboarding(OnboardingCoordinator::shared())
{
    DictationController::shared().setWizard(this);
    connect(&m_onboarding, &OnboardingCoordinator::houseBrainChanged, this, [brain = app.brain()] {
        brain->readSettings();
        brain->recheckHealth();
    });
}

OnboardingWiring::~OnboardingWiring()
{
    // The shared controller holds a pointer to this object, which must be cleared before the
    // object is gone.
    DictationController::shared().setWizard(nullptr);
}

void OnboardingWiring::scheduleOnboardingPresentation()
{
    const QByteArray wish = qgetenv("BRILLHAVEN_SETUP");
    // Finishing comes before the next check, which asks again whether the setup is still needed.
    if (wish == "done" && OnboardingCoordinator::needsOnboarding())
        m_onboarding.finish();
    if (wish != "full" && !OnboardingCoordinator::needsOnboarding())
        return;
    Platform::current().clock->after(presentationDelay, this, [this, wish] {
        // The forced start comes first, so the call below finds the setup presented and shows it,
        // instead of starting the default path.
        if (wish == "full")
            m_onboarding.start(Force::Yes, OnboardingCoordinator::Path::Full);
        SetupWizard::presentOnboardingIfNeeded(m_app);
    });
}

bool OnboardingWiring::isWizardTutorialOpen() const
{
    return m_onboarding.isTutorialShown();
}

bool OnboardingWiring::isWizardTypePasteDrillActive() const
{
    return m_onboarding.isTypePasteDrillActive();
}

QString OnboardingWiring::tutorialDraft() const
{
    return m_onboarding.tutorialDraft();
}

void OnboardingWiring::setTutorialDraft(const QString &text)
{
    m_onboarding.setTutorialDraft(text);
}

void OnboardingWiring::evaluateTypePasteDrillCompletion()
{
    m_onboarding.evaluateTypePasteDrillCompletion();
}

bool OnboardingWiring::isTalkConfirmDrillActive() const
{
    return m_onboarding.isTalkConfirmDrillActive();
}

void OnboardingWiring::setTutorialTalkDraft(const QString &text)
{
    m_onboarding.setTutorialTalkDraft(text);
}

void OnboardingWiring::ingestTalkDrillTranscript(const QString &text)
{
    m_onboarding.ingestTalkDrillTranscript(text);
}

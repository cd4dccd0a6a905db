/*
 * Supplies the frame around each step of the setup: the crumbs, the titles and the buttons. The
 * coordinator owns the present step and the path, and the getters derive their texts from these on
 * each call, so the page has no state of its own. The actions go back to the coordinator, and only
 * finishing the last step also closes the settings.
 */
#include "App/Settings/Setup/SetupFramePage.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "Voice/Enrollment/VoiceEnrollmentService.h"

using namespace Qt::StringLiterals;

using Step = OnboardingStep;

SetupFramePage::SetupFramePage(AppState &app) : SetupPage(app)
{
    follow(&VoiceEnrollmentService::shared(), &VoiceEnrollmentService::profileChanged);
}

bool SetupFramePage::isPresented() const
{
    return m_onboarding.isPresented();
}

QString SetupFramePage::step() const
{
    return Cases::rawValue(m_onboarding.step());
}

QStringList SetupFramePage::crumbs() const
{
    QStringList titles;
    for (const Step step : m_onboarding.path())
        titles << OnboardingSteps::crumbTitle(step);
    return titles;
}

int SetupFramePage::currentCrumb() const
{
    return int(m_onboarding.path().indexOf(m_onboarding.step()));
}

QString SetupFramePage::progressLine() const
{
    // Only the title is put in capitals: a crumb "Voice" ends the line as " / VOICE", while the
    // label before it keeps its case.
    return m_onboarding.progressLabel() + " / "_L1 + OnboardingSteps::crumbTitle(m_onboarding.step()).toUpper();
}

QString SetupFramePage::title() const
{
    return OnboardingSteps::title(m_onboarding.step());
}

QString SetupFramePage::subtitle() const
{
    // Keeps a path such as "/Applications" together: a line could otherwise end after its first "/".
    return OnboardingSteps::subtitle(m_onboarding.step()).replace(" /A"_L1, u" /\u2060A"_s);
}

bool SetupFramePage::canProceed() const
{
    return m_onboarding.canAdvance();
}

QString SetupFramePage::proceedExplanation() const
{
    return OnboardingSteps::proceedExplanation(m_onboarding.step());
}

bool SetupFramePage::isLastStep() const
{
    return m_onboarding.step() == Step::Done;
}

bool SetupFramePage::offersBack() const
{
    // False for the first crumb, 0, and also for -1, when the step is not on the path.
    return currentCrumb() > 0 && !isLastStep();
}

QString SetupFramePage::skipStepTitle() const
{
    if (m_onboarding.step() == Step::VoiceSamples)
        return u"Skip samples"_s;
    return m_onboarding.step() == Step::Tutorial ? u"Skip tutorial"_s : QString();
}

QString SetupFramePage::primaryTitle() const
{
    if (isLastStep())
        return u"Finish setup"_s;
    return m_onboarding.step() == Step::Welcome ? u"Get started"_s : u"Next"_s;
}

void SetupFramePage::goToCrumb(int index)
{
    // An index outside the path falls back to the present step: with five crumbs, 7 leads to where
    // the user already is.
    m_onboarding.goToCrumb(m_onboarding.path().value(index, m_onboarding.step()));
}

void SetupFramePage::back()
{
    m_onboarding.back();
}

// Must treat the same steps as `skipStepTitle`, which offers the button. On other steps it does
// nothing.
void SetupFramePage::skipStep()
{
    if (m_onboarding.step() == Step::VoiceSamples)
        m_onboarding.skipEnrollment();
    else if (m_onboarding.step() == Step::Tutorial)
        m_onboarding.skipTutorial();
}

void SetupFramePage::skipAll()
{
    m_onboarding.skipAll();
}

void SetupFramePage::primaryAction()
{
    if (!isLastStep())
        return m_onboarding.advance();
    m_onboarding.finish();
    m_app.island()->setShowSettings(false);
}

#include "moc_SetupFramePage.cpp"

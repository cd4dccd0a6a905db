/*
 * Leads the user from the choice of a provider to a brain that has answered. `check` has the
 * coordinator test and save the choice; its `houseBrainChanged` then starts `askBrain`, which puts
 * a trial question to the brain in the settings. `m_isChecking` links the two halves, and
 * `m_answer` and `m_problem` hold the outcome that `news` and `error` show. A new choice, an
 * edited key or another check clears all of this through `forgetAnswer`.
 */
#include "App/Settings/Setup/BrainStepPage.h"

#include "App/Onboarding/OnboardingProvider.h"
#include "App/Onboarding/OnboardingProviderProbe.h"
#include "Platform/Background.h"
#include "Platform/Storage/StorageNews.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainTrial.h"

#include <QProcessEnvironment>

using namespace Qt::StringLiterals;

// Runs in the background, so that `hasAuthFile` can answer from a remembered list.
static QStringList providersWithAuthFile()
{
    QStringList ids;
    for (const OnboardingProvider &provider : OnboardingProvider::all()) {
        if (OnboardingProviderProbe::oauthAvailable(provider.id, QProcessEnvironment::systemEnvironment()))
            ids << provider.id;
    }
    return ids;
}

BrainStepPage::BrainStepPage(AppState &app) : SetupPage(app)
{
    lookForAuthFiles();
    connect(&m_onboarding, &OnboardingCoordinator::houseBrainChanged, this, [this] {
        // The signal counts only while a check is waiting for it. Taking the flag back at once
        // means one check asks the brain once, and changes from elsewhere ask nothing.
        if (std::exchange(m_isChecking, false))
            askBrain();
    });
}

QList<SettingsChoice> BrainStepPage::providers() const
{
    QList<SettingsChoice> rows;
    for (const OnboardingProvider &provider : OnboardingProvider::all())
        rows << SettingsChoice{provider.id, provider.name, provider.detail};
    return rows;
}

QString BrainStepPage::provider() const
{
    return m_onboarding.providerID();
}

QString BrainStepPage::keyName() const
{
    const auto chosen = OnboardingProvider::withId(provider());
    // Before a provider is chosen there is no name, and the view gets an empty string.
    return chosen ? chosen->keyName() : QString();
}

QString BrainStepPage::keyNote() const
{
    const auto chosen = OnboardingProvider::withId(provider());
    // A provider with a server address of its own gets no note.
    return chosen && chosen->serverAddress.isEmpty() ? BrainService::of(chosen->brain).keyNote() : QString();
}

QString BrainStepPage::key() const
{
    return m_onboarding.providerKey();
}

bool BrainStepPage::hasAuthFile() const
{
    return m_withAuthFile.contains(provider());
}

QString BrainStepPage::checkTitle() const
{
    const auto chosen = OnboardingProvider::withId(provider());
    return "Check & use "_L1 + (chosen ? chosen->name : u"this brain"_s);
}

bool BrainStepPage::isTested() const
{
    return m_onboarding.providerTested();
}

// A problem from the trial question goes first. After a good test, what is left to tell is a
// failure to save; before that, the error of the test itself.
QString BrainStepPage::error() const
{
    if (!m_problem.isEmpty())
        return m_problem;
    return isTested() ? StorageNews::unsaved() : m_onboarding.providerError().value_or(QString());
}

// Stays empty until the test has passed, and whenever the brain reported a problem. Then it shows
// "Testing…" or the brain's reply, and without either "Configuration saved", provided nothing is
// left unsaved.
QString BrainStepPage::news() const
{
    if (!isTested() || !m_problem.isEmpty())
        return {};
    if (!m_answer.isEmpty())
        return m_answer;
    return StorageNews::unsaved().isEmpty() ? u"Configuration saved"_s : QString();
}

QString BrainStepPage::otherBrain() const
{
    const LLMProvider inUse = BrillhavenSettings::llmProvider();
    // Speaks up only while no provider is chosen here and the settings hold something other than
    // `AppleFoundation`.
    return provider().isEmpty() && inUse != LLMProvider::AppleFoundation
        ? u"%1 is chosen. Go on to keep it, or choose another."_s.arg(BrainService::asSet(inUse).title)
        : QString();
}

void BrainStepPage::selectProvider(const QString &id)
{
    forgetAnswer();
    m_onboarding.setProviderID(id);
    // Clears the test even if the same provider was chosen again.
    m_onboarding.forgetProviderTest();
    // The user may have signed in elsewhere since the last look.
    lookForAuthFiles();
}

void BrainStepPage::editKey(const QString &key)
{
    forgetAnswer();
    m_onboarding.setProviderKey(key);
}

void BrainStepPage::forgetAnswer()
{
    // Stops a question under way, so that its late reply can't appear beside the new choice.
    m_question.stop();
    m_isChecking = false;
    m_answer.clear();
    m_problem.clear();
}

void BrainStepPage::askBrain()
{
    m_answer = u"Testing…"_s;
    Q_EMIT changed();
    const std::stop_token stop = m_question.renew();
    // Taken from the settings, so the choice must have been saved before; that is why this waits
    // for `houseBrainChanged`.
    const auto brain = OrchestratorBrainScope::Snapshot::fromSettings();
    QCoro::connect(BrainTrial::problemOf(brain, stop), this, [this, stop, brain](const QString &problem) {
        // The reply belongs to an earlier check or choice and is dropped.
        if (stop.stop_requested())
            return;
        m_problem = problem;
        // Set even if there was a problem; `news` then stays empty and `error` shows the problem
        // instead.
        m_answer = u"%1 responded · %2"_s.arg(BrainService::of(brain).name, brain.model);
        Q_EMIT changed();
    });
}

void BrainStepPage::check()
{
    forgetAnswer();
    // Set before the test starts, since `houseBrainChanged` might come during that very call. It
    // has to follow `forgetAnswer`, which clears it.
    m_isChecking = true;
    m_onboarding.testProvider();
    lookForAuthFiles();
}

void BrainStepPage::lookForAuthFiles()
{
    Background::run(this, providersWithAuthFile, [this](const QStringList &ids) {
        m_withAuthFile = ids;
        Q_EMIT changed();
    });
}

#include "moc_BrainStepPage.cpp"

#include "App/Settings/Setup/BrainStepPage.h"

#include "App/Onboarding/OnboardingProvider.h"
#include "App/Onboarding/OnboardingProviderProbe.h"
#include "Platform/Background.h"
#include "Voice/Credentials/ClaudeCredentialStore.h"

#include <QProcessEnvironment>

using namespace Qt::StringLiterals;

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
    return "Check & use "_L1 + (chosen ? chosen->name : u"provider"_s);
}

bool BrainStepPage::isTested() const
{
    return m_onboarding.providerTested();
}

QString BrainStepPage::error() const
{
    return m_onboarding.providerError().value_or(QString());
}

void BrainStepPage::selectProvider(const QString &id)
{
    m_onboarding.setProviderID(id);
    m_onboarding.forgetProviderTest();
    lookForAuthFiles();
}

void BrainStepPage::editKey(const QString &key)
{
    m_onboarding.setProviderKey(key);
}

void BrainStepPage::signInWithClaude()
{
    m_onboarding.setProviderTested(false);
    QCoro::connect(ClaudeCredentialStore::beginOAuthLogin(), this, [this](const CredentialOutcome &outcome) {
        if (provider() == "claude"_L1)
            m_onboarding.setProviderError(sentenceOf(outcome));
    });
}

void BrainStepPage::check()
{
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

/*
 * Keeps browser control behind accepted terms and shows whether its tool was found. Acceptance and
 * switch live in the stored settings, while the path of the tool is looked up asynchronously and
 * kept here, so the page counts as not ready until the answer comes. Switching on without
 * acceptance emits a request for the terms, and accepting them switches it on.
 */
#include "App/Settings/Advanced/BrowserControlPage.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "Browser/Harness/BrowserHarnessPolicy.h"
#include "Browser/Harness/BrowserHarnessService.h"
#include "Platform/Platform.h"
#include "Settings/ToolSettings.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using BrowserHarnessPolicy::termsVersion;
using BrowserHarnessService::Status;

BrowserControlPage::BrowserControlPage(AppState &app) : SettingsPage(app)
{
    lookForTool();
}

bool BrowserControlPage::isAccepted() const
{
    return BrowserHarnessService::isUnlocked();
}

bool BrowserControlPage::isReady() const
{
    return isAccepted() && !m_binaryPath.isEmpty();
}

QString BrowserControlPage::statusLine() const
{
    return Status{isAccepted(), m_binaryPath}.detail();
}

QString BrowserControlPage::termsBody() const
{
    return BrowserHarnessPolicy::termsBody();
}

void BrowserControlPage::switchEnabled(bool isOn)
{
    // Acceptance holds for one version of the terms, so a new version asks again. Switching off
    // needs no acceptance.
    if (isOn && browserHarnessTermsVersion() != termsVersion) {
        Q_EMIT termsNeeded();
        return;
    }
    browserHarnessEnabled.set(isOn);
    report(isOn ? u"Browser control on"_s : u"Browser control off"_s);
}

void BrowserControlPage::acceptTerms()
{
    browserHarnessTermsVersion.set(termsVersion.toString());
    // Kept in seconds with a fraction: 1500 ms become 1.5.
    browserHarnessTermsAcceptedAt.set(double(Platform::current().clock->now().toMSecsSinceEpoch()) / 1000);
    browserHarnessEnabled.set(true);
    lookForTool();
    report(u"Browser control enabled"_s);
}

void BrowserControlPage::recheck()
{
    lookForTool();
    ActivityState *activity = m_app.activity(); // the page may be gone when the answer comes
    QCoro::connect(BrowserHarnessService::recheckDetail(), activity,
                   [activity](const QString &detail) { activity->setStatusMessage(detail); });
}

void BrowserControlPage::lookForTool()
{
    // The page is the context here, so an answer that comes after its end is dropped.
    QCoro::connect(BrowserHarnessService::status(), this, [this](const Status &status) {
        m_binaryPath = status.binaryPath;
        Q_EMIT changed();
    });
}

#include "moc_BrowserControlPage.cpp"

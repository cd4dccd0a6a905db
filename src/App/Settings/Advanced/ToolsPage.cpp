/*
 * Reads and writes the verification settings directly and keeps no copy in the page. The switches
 * store the value before they emit `changed`, so whoever reads the getters in response sees the
 * new state. The choice of a judge is checked first and then confirmed by name in a report.
 */
#include "App/Settings/Advanced/ToolsPage.h"

#include "Settings/ToolSettings.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

bool ToolsPage::verifies() const
{
    return verificationEnabled();
}

bool ToolsPage::verifiesUnasked() const
{
    return verificationAutoTrigger();
}

bool ToolsPage::verifiesLightWork() const
{
    return verificationIncludeLight();
}

QList<SettingsChoice> ToolsPage::judges() const
{
    using enum VerificationAgent;
    // The ids are the raw values that `selectJudge` parses back.
    return {{Cases::rawValue(Auto), u"Auto (Grok → brain)"_s,
             u"Prefer a fresh Grok complete for judgment; fall back to your Talk brain."_s},
            {Cases::rawValue(Grok), u"Grok verifier"_s,
             u"Always use Grok (no tools) so the judge never shares the authoring tool loop."_s},
            {Cases::rawValue(Brain), u"Talk brain"_s, u"Judge via ChatCompletions on the current Brain provider."_s}};
}

QString ToolsPage::judge() const
{
    return Cases::rawValue(verificationAgent());
}

void ToolsPage::switchVerification(bool isOn)
{
    verificationEnabled.set(isOn);
    Q_EMIT changed();
}

void ToolsPage::switchUnasked(bool isOn)
{
    verificationAutoTrigger.set(isOn);
    Q_EMIT changed();
}

void ToolsPage::switchLightWork(bool isOn)
{
    verificationIncludeLight.set(isOn);
    Q_EMIT changed();
}

void ToolsPage::selectJudge(const QString &id)
{
    const auto chosen = Cases::fromRawValue<VerificationAgent>(id);
    // An unknown id leaves the setting as it is.
    if (!chosen)
        return;
    verificationAgent.set(*chosen);
    // The list needs a name of its own, since an iterator into a temporary would dangle. The
    // result is dereferenced without a check, so an agent that can be parsed must also be listed
    // in `judges`.
    const QList<SettingsChoice> choices = judges();
    report(u"Verifier · "_s + std::ranges::find(choices, id, &SettingsChoice::id)->title);
}

#include "moc_ToolsPage.cpp"

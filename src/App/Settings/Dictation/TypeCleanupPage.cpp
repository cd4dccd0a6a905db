#include "App/Settings/Dictation/TypeCleanupPage.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"

using namespace Qt::StringLiterals;

static DictationSettings &settings()
{
    return DictationController::shared().settings();
}

TypeCleanupPage::TypeCleanupPage(AppState &app) : SettingsPage(app)
{
    follow(&settings(), &DictationSettings::cleanupEnabledChanged, &DictationSettings::stripLightFillersChanged,
           &DictationSettings::showCleanupFeedbackChanged, &DictationSettings::enhanceModeChanged);
}

bool TypeCleanupPage::cleanupEnabled() const
{
    return settings().cleanupEnabled();
}

void TypeCleanupPage::setCleanupEnabled(bool isOn)
{
    settings().setCleanupEnabled(isOn);
}

bool TypeCleanupPage::stripLightFillers() const
{
    return settings().stripLightFillers();
}

void TypeCleanupPage::setStripLightFillers(bool isOn)
{
    settings().setStripLightFillers(isOn);
}

bool TypeCleanupPage::showCleanupFeedback() const
{
    return settings().showCleanupFeedback();
}

void TypeCleanupPage::setShowCleanupFeedback(bool isOn)
{
    settings().setShowCleanupFeedback(isOn);
}

QList<SettingsChoice> TypeCleanupPage::enhanceModes() const
{
    return {
        {u"off"_s, u"Off"_s, u"Raw STT + dictionary only"_s},
        {u"rulesOnly"_s, u"Rules only (premium)"_s, u"Fillers, stutter, lists — does not rewrite words"_s},
        {u"rulesAndAI"_s, u"Rules + AI polish"_s, u"Rules, then local/cloud polish when available"_s},
    };
}

QString TypeCleanupPage::enhanceMode() const
{
    return Cases::rawValue(settings().enhanceMode());
}

void TypeCleanupPage::selectEnhanceMode(const QString &id)
{
    if (const auto mode = Cases::fromRawValue<TranscriptEnhanceMode>(id))
        settings().setEnhanceMode(*mode);
}

#include "moc_TypeCleanupPage.cpp"

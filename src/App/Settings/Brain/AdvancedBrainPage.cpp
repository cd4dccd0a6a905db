/*
 * Gives the fold of the brain tab its own mode texts, and makes its actions heard. The check asks
 * for `Loud` validation, and a change of mode is both reported and added to the activities.
 */
#include "App/Settings/Brain/AdvancedBrainPage.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Settings/BrainSettings.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

QList<SettingsChoice> AdvancedBrainPage::modes() const
{
    return {
        {u"smart"_s, u"Super Smart"_s,
         u"Default. Deep session grounding, tools, planning partner — build, fix, next moves."_s},
        {u"fast"_s, u"Super Fast"_s, u"Latency-first turbo: shorter answers, hot-brief shortcuts, snappier TTS."_s}};
}

QString AdvancedBrainPage::modeBadge() const
{
    return superFastMode() ? u"Super Fast"_s : u"Super Smart"_s;
}

bool AdvancedBrainPage::showsLocalStack() const
{
    return llmProvider() == LLMProvider::Local;
}

void AdvancedBrainPage::check()
{
    m_app.brain()->checkBrain(BrainState::Validation::Loud);
}

void AdvancedBrainPage::selectMode(const QString &id)
{
    // Stored first, because `modeBadge` reads the setting back: after "fast", the report says
    // "Super Fast mode on".
    storeMode(id);
    report(modeBadge() + " mode on"_L1);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, modeBadge() + " mode"_L1);
}

#include "moc_AdvancedBrainPage.cpp"

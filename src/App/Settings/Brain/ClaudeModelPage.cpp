/*
 * Stores whether Claude is used with an API key, and only then has the brain recheck the sign-in,
 * so that the recheck meets the new choice.
 */
#include "App/Settings/Brain/ClaudeModelPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Settings/BrainSettings.h"

bool ClaudeModelPage::usesAPIKey() const
{
    return BrillhavenSettings::llmClaudeUseAPIKey();
}

void ClaudeModelPage::switchToAPIKey(bool isOn)
{
    BrillhavenSettings::llmClaudeUseAPIKey.set(isOn);
    Q_EMIT changed();
    m_app.brain()->recheckClaudeAuth();
}

#include "moc_ClaudeModelPage.cpp"

/*
 * Adds to the shared provider page a switch for using Claude with an API key.
 */
#pragma once

#include "App/Settings/Brain/ProviderModelPage.h"

class ClaudeModelPage : public ProviderModelPage
{
    Q_OBJECT
    SHOWN(bool, usesAPIKey)

public:
    using ProviderModelPage::ProviderModelPage;

    Q_INVOKABLE void switchToAPIKey(bool isOn);
};

#pragma once

#include "App/Settings/Brain/ProviderModelPage.h"

/// The one model of the operating system.
class AppleModelPage : public ProviderModelPage
{
    Q_OBJECT
    SHOWN(bool, isAvailable)
    SHOWN(QString, availability)

public:
    using ProviderModelPage::ProviderModelPage;
};

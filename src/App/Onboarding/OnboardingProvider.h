#pragma once

#include "Settings/SettingsChoices.h"

/// A provider that the setup offers, and the brain that it stands for.
struct OnboardingProvider
{
    QString id;
    QString name;
    QString detail;
    BrillhavenSettings::LLMProvider brain;

    static const QList<OnboardingProvider> &all();
    static std::optional<OnboardingProvider> withId(const QString &id);
};

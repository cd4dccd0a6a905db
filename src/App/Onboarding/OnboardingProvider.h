#pragma once

#include "Voice/Brains/BrainService.h"

/// A provider that the setup offers, and the brain that it stands for.
struct OnboardingProvider : BrainService::SetupCard
{
    LLMProvider brain{};

    static const QList<OnboardingProvider> &all();
    static std::optional<OnboardingProvider> withId(const QString &id);
    /// Whose brain the settings hold.
    static std::optional<OnboardingProvider> inUse();

    /// Empty if it is asked with a sign-in.
    QString keyName() const;
    /// What the settings hold, or the environment. Reads a file.
    bool hasKey() const;
};

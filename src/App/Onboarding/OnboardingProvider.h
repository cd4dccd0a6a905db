#pragma once

#include "Voice/Brains/BrainService.h"

/// A provider that the setup offers, and the brain that it stands for.
struct OnboardingProvider : BrainService::SetupCard
{
    LLMProvider brain{};

    static const QList<OnboardingProvider> &all();
    static std::optional<OnboardingProvider> withId(const QString &id);
    /// The provider whose brain the settings hold.
    static std::optional<OnboardingProvider> inUse();

    /// Such as "Anthropic API key"; empty for a provider with a sign-in.
    QString keyName() const;
    /// A key is saved, or in the environment. Reads a file.
    bool hasKey() const;
};

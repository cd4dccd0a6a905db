/*
 * Declares the onboarding answers as settings that can be stored but have no operator to read
 * them. One template serves truth values and texts, since either becomes a PreferenceValue before
 * it goes to persist().
 */
#pragma once

#include "Settings/BrillhavenSettings.h"

namespace BrillhavenSettings {

/// What the user answered. Only kept: each onboarding begins afresh. None removes the key.
template<typename Answer>
struct AnswerSetting
{
    QStringView key;

    void set(const std::optional<Answer> &answer) const
    {
        // Naming the optional gives both branches one type. An answer of false is stored as false;
        // only a missing answer removes the key.
        persist(answer ? std::optional<PreferenceValue>(*answer) : std::nullopt, key);
    }
};

inline constexpr AnswerSetting<bool> onboardingWantDefault{u"bh.onboarding.wantDefault"};
inline constexpr AnswerSetting<QString> onboardingCodingSurface{u"bh.onboarding.codingSurface"};
inline constexpr AnswerSetting<QString> onboardingPreferredIde{u"bh.onboarding.preferredIde"};
inline constexpr AnswerSetting<QString> onboardingPreferredTui{u"bh.onboarding.preferredTui"};
inline constexpr AnswerSetting<QString> onboardingProvider{u"bh.onboarding.provider"};
inline constexpr AnswerSetting<bool> onboardingProviderTested{u"bh.onboarding.providerTested"};
inline constexpr AnswerSetting<bool> onboardingSpawnVerified{u"bh.onboarding.spawnVerified"};

} // namespace BrillhavenSettings

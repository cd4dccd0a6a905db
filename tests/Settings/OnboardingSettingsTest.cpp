#include "Settings/OnboardingSettings.h"

#include "Settings/SettingsTest.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

using OnboardingSettings = SettingsTest;

TEST_F(OnboardingSettings, tellNoFromNoAnswer)
{
    onboardingWantDefault.set(false);
    EXPECT_EQ(store.truth(onboardingWantDefault.key), false);
    onboardingWantDefault.set(std::nullopt);
    EXPECT_FALSE(store.value(onboardingWantDefault.key));
}

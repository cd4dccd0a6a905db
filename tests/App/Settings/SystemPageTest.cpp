#include "App/Settings/SystemPage.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Onboarding/OnboardingCoordinator.h"

#include "BackgroundWork.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

struct SystemPageTest : testing::Test
{
    ~SystemPageTest() override { finishBackgroundWork(app); }

    TestPlatform platform;
    AppState app;
    SystemPage page{app};
};

TEST_F(SystemPageTest, watchesNeedTheSwitchesAboveThem)
{
    const auto enabled = [this] {
        QString marks;
        for (const SwitchRow &row : page.watches())
            marks += row.isEnabled ? u'x' : u'-';
        return marks;
    };
    page.switchWatch(2, false);
    EXPECT_EQ(enabled(), u"xxx-xxx"_s);
    page.switchWatch(0, false);
    EXPECT_EQ(enabled(), u"x------"_s);
    EXPECT_TRUE(page.watches()[3].isOn);
}

TEST_F(SystemPageTest, runsAFinishedSetupAgainInPlaceOfTheSettings)
{
    OnboardingCoordinator &onboarding = OnboardingCoordinator::shared();
    onboarding.finish();
    app.island()->openSettings();
    ASSERT_TRUE(app.island()->isExpanded());
    page.runSetup();
    EXPECT_TRUE(onboarding.isPresented());
    EXPECT_FALSE(app.island()->showSettings());
    EXPECT_FALSE(app.island()->isExpanded());

    page.recordVoiceProfile();
    EXPECT_EQ(onboarding.step(), OnboardingStep::VoiceSamples);
    EXPECT_TRUE(onboarding.isCrumbDone(OnboardingStep::DefaultChoice)) << "either answer there resets the hotkeys";
}

#include "App/Presentation/PresentationState.h"

#include "App/AppState.h"
#include "Settings/IslandSettings.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"

#include "App/Activity/ActivityState.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

TEST(PresentationState, sessionWatchesStaySilentAfterSilentWork)
{
    const TestPlatform platform;
    const AppState app;
    sessionWatchVoice.set(true);
    app.presentation()->applySilentWorkMode(false);
    EXPECT_TRUE(sessionWatchVoice());

    app.presentation()->applySilentWorkMode(true);
    EXPECT_TRUE(silentWorkMode() && app.presentation()->silentWorkMode());
    app.presentation()->applySilentWorkMode(false);
    EXPECT_FALSE(silentWorkMode() || sessionWatchVoice());
    EXPECT_EQ(app.activity()->activityLines().value(0).detail, u"off"_s);
}

TEST(PresentationState, aChosenStyleIsReportedAndOutlastsTheRun)
{
    const TestPlatform platform;
    const AppState app;
    app.presentation()->applyResourceMonitorStyle(ResourceMonitorStyle::Meters);
    EXPECT_EQ(app.activity()->statusMessage(), u"Resource monitor → Mini meters"_s);
    app.presentation()->applyResourceMonitorStyle(ResourceMonitorStyle::Off);
    EXPECT_EQ(app.activity()->statusMessage(), u"Resource monitor hidden"_s);
    EXPECT_EQ(app.activity()->activityLines().value(0).title, u"Resources → Hidden"_s);
    app.presentation()->applyVoiceMeterStyle(VoiceMeterStyle::Rings);
    EXPECT_EQ(app.activity()->statusMessage(), u"Voice meter → Pulse (wide bloom)"_s);

    const AppState next;
    EXPECT_EQ(next.presentation()->resourceMonitorStyle(), ResourceMonitorStyle::Off);
    EXPECT_EQ(next.presentation()->voiceMeterStyle(), VoiceMeterStyle::Rings);
}

#include "App/Settings/HotkeysPage.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "Settings/HotkeySettings.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(HotkeysPage, storesARecordingTellsTheMonitorsOnceAndShowsWhatTheyWillObey)
{
    TestPlatform platform;
    AppState app;
    HotkeysPage page(app);
    int notices = 0;
    QObject::connect(&HotkeyNotifications::shared(), &HotkeyNotifications::brillhavenHotkeysDidChange, &page, [&] { ++notices; });

    HotkeyBinding chord = BrillhavenSettings::defaultHotkey(Hotkey::HudTalk);
    chord.flexibleControl = true;
    chord.label = u"Scroll Lock + Left Ctrl"_s;
    page.record(2, chord);
    EXPECT_EQ(notices, 1);
    EXPECT_EQ(app.activity()->statusMessage(), u"HUD Talk hotkey · Scroll Lock + Left Ctrl"_s);
    EXPECT_EQ(BrillhavenSettings::loadHotkey(Hotkey::HudTalk), chord);
    EXPECT_EQ(page.lines()[2].binding.label, u"Scroll Lock + Left Ctrl"_s);

    EXPECT_EQ(page.lines()[2].clash, QString());
    page.record(0, chord);
    EXPECT_EQ(page.lines()[0].binding, chord);
    EXPECT_EQ(page.lines()[0].clash, u"Press-to-Talk (HUD) has the same keys: record others for one of them."_s);
    EXPECT_TRUE(page.lines()[2].clash.startsWith("Press-to-Talk (island)"_L1));
    EXPECT_EQ(page.lines()[1].clash, QString());
    page.resetDefaults();
    EXPECT_EQ(notices, 5);
    EXPECT_EQ(page.lines()[0].binding.label, u"Right Super"_s);
}

#include "App/Settings/SettingsPaneChrome.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Island/IslandState.h"
#include "App/Island/SettingsUIState.h"
#include "Settings/BrainSettings.h"

#include "BackgroundWork.h"
#include "TestCredentials.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

struct SettingsPaneChromeTest : TestCredentials
{
    AppState app;
};

TEST_F(SettingsPaneChromeTest, leadsEachNameToItsTabAndSection)
{
    const struct { const char *name, *tab, *anchor; } cases[] = {
        {" Hearing \n", "voice", "settings-talk"}, {"talk", "voice", ""},
        {"GENERAL", "general", ""},                {"", "voice", ""},
        {"providers", "brain", ""},                {"nonsense", "voice", ""},
        {"hud", "companion", "settings-look"},     {"look", "companion", ""},
        {"privacy", "advanced", "settings-guardrails"}, {"modules", "advanced", "settings-tools"},
    };
    const SettingsPaneChrome frame(app);
    for (const auto &[name, tab, anchor] : cases) {
        SettingsUIState::shared().selectTab(QLatin1String(name));
        EXPECT_EQ(frame.tab(), QLatin1String(tab)) << name;
        EXPECT_EQ(frame.revealedAnchor(), QLatin1String(anchor)) << name;
    }
}

TEST_F(SettingsPaneChromeTest, keepsFoldsAcrossTabsAndOpensAgainWithOnlyTheOneAskedFor)
{
    {
        SettingsPaneChrome frame(app);
        frame.toggleFold(u"settings-brain"_s);
        SettingsUIState::shared().selectTab(u"channels"_s);
        SettingsUIState::shared().selectTab(u"channels"_s);
        EXPECT_EQ(frame.openFolds(), QStringList({u"settings-brain"_s, u"settings-channels"_s}));
    }
    EXPECT_EQ(SettingsPaneChrome(app).openFolds(), QStringList{u"settings-channels"_s});
    SettingsUIState::shared().selectTab(u"advanced"_s);
    EXPECT_TRUE(SettingsPaneChrome(app).openFolds().isEmpty());
}

TEST_F(SettingsPaneChromeTest, shortensTheBrainByCharacters)
{
    const struct { QString slug, shown; } cases[] = {
        {u" maker/12345678901234567890\n"_s, u"12345678901234567890"_s},
        {u"123456789012345678901"_s, u"123456789012345678…"_s},
        {u"🦙"_s.repeated(20), u"🦙"_s.repeated(20)},
        {u" "_s, u"Brain?"_s},
    };
    const SettingsPaneChrome frame(app);
    EXPECT_EQ(frame.shortBrain(), u"No brain yet"_s);
    BrillhavenSettings::llmProvider.set(BrillhavenSettings::LLMProvider::Local);
    for (const auto &[slug, shown] : cases) {
        app.brain()->setLlmModelSlug(slug);
        EXPECT_EQ(frame.shortBrain(), shown);
    }
}

TEST_F(SettingsPaneChromeTest, asksTheBrainOnlyIfTheSettingsStayOpen)
{
    const auto openFor = [this](std::chrono::milliseconds time) {
        app.island()->openSettings();
        const SettingsPaneChrome frame(app);
        platform.time().advance(time);
        app.island()->closeSettings();
        platform.time().advance(1s);
        finishBackgroundWork(app);
    };
    openFor(599ms);
    EXPECT_EQ(app.brain()->llmStatusDetail(), QString());
    openFor(600ms);
    EXPECT_TRUE(waitUntil([this] { return app.brain()->providerModelRevision() > 0; }));
    EXPECT_NE(app.brain()->llmStatusDetail(), QString());
}

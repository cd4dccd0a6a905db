#include "Settings/IslandSettings.h"

#include "Settings/SettingsTest.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

using IslandSettings = SettingsTest;

TEST_F(IslandSettings, ignoreAnAbsurdTextScale)
{
    expectReads(uiTextScale, {{3.0, 1}, {0.4, 1}, {0.5, 0.85}, {2.0, 1.35}, {1.2, 1.2}});
}

TEST_F(IslandSettings, storeHiddenMetersByName)
{
    hiddenQuotaProviders.set({QuotaProvider::Codex, QuotaProvider::Claude});
    EXPECT_EQ(store.texts(hiddenQuotaProviders.key), (QStringList{u"claude"_s, u"codex"_s}));
    expectReads(hiddenQuotaProviders, {{QStringList{u"gone"_s, u"grok"_s}, {QuotaProvider::Grok}}, {u"grok"_s, {}}});
}

#include "Settings/CompanionSettings.h"

#include "Settings/SettingsTest.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

using CompanionSettings = SettingsTest;

TEST_F(CompanionSettings, rememberPlaceAndSize)
{
    expectReads(hudBubbleSize, {
        {uR"({"w": 1000, "h": 100})"_s, {720, 220}},
        {uR"({"w": 500})"_s, {450, 335}},
        {uR"({"w": 500, "h": 300, "note": "x"})"_s, {450, 335}},
    });
    hudBubbleSize.set({10, 400.5});
    EXPECT_EQ(store.text(hudBubbleSize.key), uR"({"h":400.5,"w":300})"_s);

    hudHeadOrigin.set(QPointF(-20, 7.5));
    hudHeadOrigin.set(QPointF(qQNaN(), 0));
    EXPECT_EQ(hudHeadOrigin(), QPointF(-20, 7.5));
    hudHeadOrigin.set(std::nullopt);
    EXPECT_FALSE(store.value(hudHeadOrigin.key));
    EXPECT_FALSE(hudHeadOrigin());
}

TEST_F(CompanionSettings, tellAChoiceFromADefault)
{
    EXPECT_TRUE(showFloatingVessa());
    EXPECT_FALSE(floatingHUDExplicitlyEnabled());
    showFloatingVessa.set(true);
    EXPECT_TRUE(floatingHUDExplicitlyEnabled());
    expectReads(hudThrowPhysicsEnabled, {{true, true}, {qint64(1), false}, {u"true"_s, false}});
}

#include "Notch/Style/ThinkingOrbView.h"
#include "Platform/Facilities/ReducedMotion.h"

#include "ViewStage.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(Style, sheetOfAllPiecesLoadsWithoutWarning)
{
    for (const IslandTheme theme : {IslandTheme::Charcoal, IslandTheme::MacGlass}) {
        for (const double scale : {0.85, 1.0, 1.3}) {
            ViewStage stage;
            stage.app.presentation()->setIslandTheme(theme);
            stage.app.presentation()->setUiTextScale(scale);
            stage.show("PiecesSheet {}");
            ASSERT_TRUE(waitUntil([&] { return stage.find("popover")->parentItem()->parentItem()->opacity() == 1; }));
            stage.savePicture(u"pieces-%1-%2"_s.arg(IslandThemes::rawValue(theme)).arg(100 * scale));
        }
    }
}

TEST(Style, textFollowsAChangeOfThemeAndScaleAtOnce)
{
    ViewStage stage;
    const QQuickItem &text = stage.show("IslandText { text: 'a'; size: 10; color: IslandPalette.faintInk }");
    EXPECT_NEAR(text.property("color").value<QColor>().alphaF(), 0.56, 0.005);

    stage.app.presentation()->setIslandTheme(IslandTheme::MacGlass);
    stage.app.presentation()->setUiTextScale(1.3);
    EXPECT_NEAR(text.property("color").value<QColor>().alphaF(), 0.62, 0.005);
    EXPECT_EQ(text.property("font").value<QFont>().pixelSize(), 13);
}

TEST(Style, everySymbolIsOneGlyph)
{
    ViewStage stage;
    const QQuickItem &row = stage.show(
        "Row { Repeater { model: SymbolNames.all; Symbol { name: modelData; size: 20 } } }");
    ASSERT_GT(row.childItems().size(), 50);
    for (const QQuickItem *symbol : row.childItems()) {
        if (const QQuickItem *glyph = symbol->childItems().value(0))
            EXPECT_NEAR(glyph->width(), glyph->height(), 2) << glyph->property("text").toString().toStdString();
    }
}

TEST(Style, outlineFlaresBeyondItsItemAndFollowsItsHeight)
{
    ViewStage stage;
    stage.window.setColor(Qt::white);
    stage.show("Item { width: 400; height: 400; IslandOutline { objectName: 'island'; x: 50; width: 300; height: 100;"
               "topExtension: 14; bottomRadius: 24 } }");
    stage.find("island")->setHeight(300);

    const QImage picture = stage.picture();
    for (const QPoint inside : {QPoint(47, 1), QPoint(50, 150), QPoint(349, 150), QPoint(200, 299)})
        EXPECT_EQ(picture.pixelColor(inside), Qt::black) << inside.x() << "," << inside.y();
    for (const QPoint outside : {QPoint(49, 150), QPoint(350, 150), QPoint(200, 300), QPoint(51, 298)})
        EXPECT_EQ(picture.pixelColor(outside), Qt::white) << outside.x() << "," << outside.y();
}

TEST(Style, glowTakesTheColourOfTheVoiceAndLeavesNothingBehind)
{
    ViewStage stage;
    stage.window.setColor(Qt::black);
    stage.show("Item { width: 400; height: 300; IslandVoiceGlowBorderHost { objectName: 'glow'; x: 50; width: 300;"
               "height: 200; bottomRadius: 24 } }");
    const auto edgeWith = [&](const char *property, const QVariant &value) {
        stage.find("glow")->setProperty(property, value);
        return stage.picture().pixelColor(200, 201);
    };

    const QColor user = edgeWith("micLevel", 0.8);
    EXPECT_GT(user.blue(), user.red());
    EXPECT_EQ(edgeWith("micLevel", 0), Qt::black);
    const QColor assistant = edgeWith("thinking", true);
    EXPECT_GT(assistant.red(), assistant.blue());
}

TEST(Style, orbStaysUntilTheLastAgentHasBurst)
{
    ViewStage stage;
    QQuickItem &presence = stage.show("ThinkingOrbPresence { agentIDs: ['a', 'b', 'c'];"
                                      "mood: ThinkingOrbStates.ThinkingOrbState.Listening }");
    presence.setProperty("mood", int(ThinkingOrbState::None));
    EXPECT_EQ(presence.findChild<ThinkingOrbView *>()->label(), u"3 agents active — Agent listening"_s);

    presence.setProperty("agentIDs", QStringList());
    stage.platform.time().advance(829ms);
    EXPECT_FALSE(presence.property("isIdle").toBool());
    stage.platform.time().advance(1ms);
    EXPECT_TRUE(presence.property("isIdle").toBool());
}

TEST(Style, whatIsQuietOrHiddenSetsNoTimer)
{
    ViewStage stage;
    stage.show("Item { width: 99; height: 99;"
               "  ThinkingOrbPresence { keepsAmbientBubbles: true } IslandVoiceGlowBorderHost {}"
               "  Item { objectName: 'busy'; ThinkingOrbPresence { agentIDs: ['a'] }"
               "         IslandVoiceGlowBorderHost { thinking: true } } }");
    const auto runningTimers = [&] {
        const auto timers = stage.find("busy")->parentItem()->findChildren<QTimer *>();
        return std::ranges::count_if(timers, &QTimer::isActive);
    };
    EXPECT_EQ(runningTimers(), 2);
    stage.window.hide();
    EXPECT_EQ(runningTimers(), 0);
    stage.window.show();
    EXPECT_EQ(runningTimers(), 2);
    ReducedMotion::shared().setIsOn(true);
    EXPECT_EQ(runningTimers(), 0);
    ReducedMotion::shared().setIsOn(false);
    stage.find("busy")->setVisible(false);
    EXPECT_EQ(runningTimers(), 0);
}

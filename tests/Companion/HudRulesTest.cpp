#include "Agent/OrchestratorChatMessage.h"
#include "Companion/HudMessageRow.h"
#include "Companion/HudThrowPath.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace HudChatPlacement;

constexpr Frame visible{0, 25, 1440, 900};

TEST(HudChatPlacement, putsTheBubbleWhereThereIsMostRoomAndKeepsItOnTheScreen)
{
    const struct { QPointF head; QSizeF bubble; Side side; QPointF origin; } cases[] = {
        {{1368, 121}, {450, 335}, Side::Left, {908, 41}},
        {{16, 853}, {450, 335}, Side::Right, {82, 574}},
        {{692, 41}, {720, 220}, Side::Above, {360, 107}},
        {{692, 853}, {720, 220}, Side::Below, {360, 623}},
        {{700, 450}, {720, 900}, Side::Right, {704, 41}}, // it fits nowhere
    };
    for (const auto &[place, bubble, side, origin] : cases) {
        const Frame head{place.x(), place.y(), 56, 56};
        EXPECT_EQ(chatSide(head, bubble, visible), side) << place.x() << ' ' << place.y();
        EXPECT_EQ(bubbleFrame(head, bubble, side, visible),
                  (Frame{origin.x(), origin.y(), bubble.width(), bubble.height()}));
    }
}

TEST(HudThrowPath, bouncesInsideTheScreenAndEndsOnAnEdge)
{
    using enum ScreenEdge;
    const Frame bounds = originBounds({56, 56}, visible);
    const struct { QPointF origin, velocity; ScreenEdge edge; QPointF end; int samples; } cases[] = {
        {{700, 450}, {1500, 0}, Bottom, {1011.6, 41.0}, 207},
        {{700, 450}, {0, -900}, Bottom, {700.0, 41.0}, 156},
        {{700, 450}, {0, 1400}, Top, {700.0, 853.0}, 47},
        {{700, 750}, {300, 2100}, Bottom, {821.3, 41.0}, 293},
        {{700, 60}, {0, 1400}, Top, {700.0, 853.0}, 99},
        {{1300, 800}, {-2200, 300}, Bottom, {931.2, 41.0}, 335},
        {{100, 400}, {-300, 900}, Left, {16.0, 582.7}, 35},
    };
    for (const auto &[origin, velocity, edge, end, samples] : cases) {
        SCOPED_TRACE(testing::Message() << velocity.x() << ' ' << velocity.y());
        const auto path = HudThrowPath::bouncing(origin, velocity, bounds);
        ASSERT_TRUE(path);
        EXPECT_EQ(path->edge, edge);
        EXPECT_LT((path->origin(1) - end).manhattanLength(), 0.2);
        EXPECT_EQ(path->samples.size(), samples);
        EXPECT_TRUE(std::ranges::all_of(path->samples, [&](QPointF sample) { return bounds.contains(sample); }));
    }
    EXPECT_FALSE(HudThrowPath::bouncing({700, 450}, {99, 0}, bounds));
    EXPECT_EQ(HudThrowPath::straight({700, 450}, {-200, 200}, bounds)->edge, Left);
}

TEST(HudMessageRow, showsTheLastFourLinesAndThinksUntilWordsCome)
{
    using enum OrchestratorChatMessage::Role;
    const auto line = [](auto role, const QString &text) { return OrchestratorChatMessage{.role = role, .text = text}; };
    const struct { QList<OrchestratorChatMessage> chat; bool isBusy; QString rows; } cases[] = {
        {{line(User, u"1"_s), line(User, u"**2**"_s), line(System, u"3"_s), line(User, u"..."_s),
          line(Assistant, u"**5**"_s)}, false, u":**2** System:3 :... Ada:5"_s},
        {{}, true, u"Ada:?"_s},
        {{line(User, u"..."_s)}, true, u":... Ada:?"_s},
        {{line(Assistant, u"…"_s)}, true, u"Ada:?"_s},
        {{line(Assistant, u"Well"_s)}, true, u"Ada:Well"_s},
        {{line(Assistant, u"…"_s), line(System, u"x"_s)}, true, u"Ada:… System:x Ada:?"_s},
    };
    for (const auto &[chat, isBusy, expected] : cases) {
        QStringList rows;
        HudAnswerTexts texts;
        for (const HudMessageRow &row : HudMessageRow::tailOf(chat, isBusy, u"Ada"_s, texts))
            rows << row.speaker + u':' + row.text + (row.isThinking ? u"?"_s : QString());
        EXPECT_EQ(rows.join(u' '), expected);
    }
}

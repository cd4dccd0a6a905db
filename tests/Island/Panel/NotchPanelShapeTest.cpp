#include "Island/Panel/NotchPanelShape.h"

#include "Support.h"

TEST(NotchPanelShape, flaresBeyondItsFrameAndKeepsItsLeastHeight)
{
    EXPECT_EQ((NotchPanelShape{14, 24, 32}.path({10, 0, 600, 20}).boundingRect()), QRectF(-4, 0, 628, 32));
    EXPECT_EQ((NotchPanelShape{0, 24, 32}.path({10, 0, 600, 90}).boundingRect()), QRectF(10, 0, 600, 90));
}

TEST(NotchPanelShape, cornersShrinkWithASmallFrame)
{
    const struct { QSizeF size; double radius; } cases[] = {{{600, 300}, 24}, {{40, 300}, 10}, {{600, 16}, 8}};
    for (const auto &[size, radius] : cases) {
        const QPointF endOfRightSide = NotchPanelShape{3, 24, 0}.path({{}, size}).elementAt(5);
        EXPECT_EQ(endOfRightSide, QPointF(size.width(), size.height() - radius));
    }
}

TEST(IslandHoverHitShape, isOnlyTheBandWhileCollapsed)
{
    const struct { IslandHoverHitShape shape; double height; } cases[] = {
        {{true, 32}, 100}, {{false, 32}, 32}, {{false, -5}, 1}, {{false, 500}, 100}};
    for (const auto &[shape, height] : cases)
        EXPECT_EQ(shape.path({5, 6, 200, 100}), QRectF(5, 6, 200, height));
}

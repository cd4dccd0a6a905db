#include "Dictation/OverlayPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace OverlayPolicy;

TEST(OverlayPolicy, saysOneThing)
{
    using enum DictationPhase;
    const struct { Content content; QString line; Pip pip; double height; } cases[] = {
        {{Idle, u" \n"_s}, u" "_s, Pip::Idle, 52},
        {{Idle, u"Typed into the wizard test field ✓"_s}, u"Inserted"_s, Pip::Success, 52},
        {{Idle, u"Failed: no"_s}, u"Failed"_s, Pip::Idle, 30},
        {{Idle, u"Cancelled — hold Right Super to talk"_s}, u"Cancelled — hold Right Super to talk"_s, Pip::Idle, 52},
        {{Recording, u"✓"_s, u"🙂"_s.repeated(32)}, u"🙂"_s.repeated(32), Pip::Recording, 30},
        {{Articulating, u"Articulating…"_s}, u"Transcribing…"_s, Pip::Busy, 30},
        {{Transcribing, {}, u"typed"_s, u"spoken"_s}, u"spoken"_s, Pip::Busy, 30},
        {{.livePreview = u"the last dictation"_s, .talkPreviewActive = true}, u"Listening…"_s, Pip::Idle, 30},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        EXPECT_EQ(displayLine(row.content), row.line);
        EXPECT_EQ(pip(row.content), row.pip);
        EXPECT_EQ(height(row.content), row.height);
    }
}

TEST(OverlayPolicy, hangsFromTheIslandAndStaysOnTheScreen)
{
    using enum OverlayPosition;
    const Screen screen{.name = {}, .frame = {0, 0, 1000, 800}, .visibleFrame = {0, 40, 1000, 760}, .topLeftArea = {}, .topRightArea = {}};
    const struct { OverlayPosition position; Island island; QPointF origin; } cases[] = {
        {Top, {{301, 600, 200, 200}, {0, 500, 1000, 300}}, {251, 571}},
        {Top, {{}, {0, 500, 1000, 300}}, {350, 471}},
        {Top, {}, {350, 739}},
        {Top, {{300, 0, 200, 300}}, {350, 739}}, // on a screen further down
        {Top, {{300, 10, 200, 790}}, {250, 44}},
        {Bottom, {{300, 600, 200, 200}}, {350, 58}},
    };
    for (const auto &row : cases)
        EXPECT_EQ(frame(30, row.position, screen, row.island), (Frame{row.origin.x(), row.origin.y(), 300, 30})) << &row - cases;
}

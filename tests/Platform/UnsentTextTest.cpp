#include "Platform/UnsentText.h"

#include "Platform/Facilities/KeyEvent.h"

#include <gtest/gtest.h>

TEST(UnsentText, standsUntilItIsSentOrCleared)
{
    constexpr KeyCode letterA = 0, letterC = 8, letterU = 32, space = 49, enter = 36, pageDown = 121, digitOne = 18;
    struct Stroke
    {
        KeyCode key;
        ModifierFlags held = 0;
    };
    const struct { QList<Stroke> strokes; bool stands; } cases[] = {
        {{{letterA}, {letterA}}, true},
        {{{letterA}, {letterA}, {pageDown}}, true},
        {{{letterA}, {letterA}, {enter}}, false},
        {{{letterA}, {letterA}, {letterC, Modifier::control}}, false},
        {{{letterA}, {letterA}, {letterU, Modifier::control}}, false},
        {{{letterA}, {letterA}, {Key::backspace}, {Key::backspace}}, false},
        {{{letterA}, {space}, {letterA}, {space}, {letterA}, {Key::backspace}, {Key::backspace}, {Key::backspace}}, true},
        {{{letterA}}, false}, // an answer to a dialog
        {{{digitOne, Modifier::shift}}, true}, // "!"
        {{{pageDown}, {pageDown}}, false},
    };
    const QDateTime now = QDateTime::fromSecsSinceEpoch(1'000'000);
    for (const auto &[strokes, stands] : cases) {
        UnsentText text;
        for (const auto &[key, held] : strokes)
            text.hear({KeyEvent::Kind::KeyDown, key, held}, 7, now);
        EXPECT_EQ(text.stands(7), stands) << "case " << &strokes - &cases[0].strokes;
        EXPECT_FALSE(text.stands(7, now.addSecs(-1))) << "the agent got no key since: that was in another tab";
    }

    UnsentText dictated;
    dictated.note(7, now);
    for (int press = 0; press < 3; ++press)
        dictated.hear({KeyEvent::Kind::KeyDown, Key::backspace}, 7, now);
    EXPECT_TRUE(dictated.stands(7));
}

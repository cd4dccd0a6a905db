#include "Platform/UnsentText.h"

#include "Platform/Facilities/KeyEvent.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using enum UnsentText::SentBy;

namespace {

constexpr KeyCode letterA = 0, letterS = 1, letterC = 8, letterU = 32, enter = 36, backspace = 51, pageDown = 121, up = 126;
constexpr auto minute = KeyCode(999);

struct Stroke
{
    KeyCode key;
    ModifierFlags held = 0;
};

} // namespace

TEST(UnsentText, standsUntilItIsSentOrCleared)
{
    const struct { QList<Stroke> strokes; bool stands, standsInPi; } cases[] = {
        {{{letterA}, {letterA}}, true, true},
        {{{letterA}, {letterA}, {enter}}, false, false},
        {{{letterA}, {letterA}, {enter, Modifier::option}}, true, false},
        {{{letterA}, {letterA}, {enter, Modifier::shift}}, true, true},
        {{{letterA}, {letterA}, {letterC, Modifier::control}}, false, false},
        {{{letterA}, {letterA}, {letterU, Modifier::control}}, false, false},
        {{{letterA}, {letterA}, {backspace}, {backspace}}, false, false},
        {{{letterA}, {letterA}, {pageDown}, {backspace}, {backspace}}, true, true},
        {{{letterA}, {minute}, {letterA}}, false, false}, // two dialogs
        {{{pageDown}}, false, false},
        {{{up}}, true, true},
    };
    for (const auto &[strokes, stands, standsInPi] : cases) {
        UnsentText text;
        QDateTime now = QDateTime::fromSecsSinceEpoch(1'000'000);
        for (const auto &[key, held] : strokes) {
            if (key == minute)
                now = now.addSecs(60);
            else
                text.hear({KeyEvent::Kind::KeyDown, key, held}, 7, now);
        }
        EXPECT_EQ(text.stands(7), stands) << "case " << &strokes - &cases[0].strokes;
        EXPECT_EQ(text.stands(7, AltReturnToo), standsInPi) << "case " << &strokes - &cases[0].strokes;
    }
}

TEST(UnsentText, isPutAsideUntilItIsBroughtBackOrTheNextIsSent)
{
    UnsentText text;
    const QDateTime before = QDateTime::fromSecsSinceEpoch(1'000'000);
    for (const bool isAside : {true, false, true}) {
        text.hear({KeyEvent::Kind::KeyDown, letterS, Modifier::control}, 7, before);
        EXPECT_EQ(text.isPutAside(7), isAside);
    }
    text.hear({KeyEvent::Kind::KeyDown, enter}, 7, before.addSecs(60));
    EXPECT_FALSE(text.isPutAside(7));
    EXPECT_TRUE(text.isPutAside(7, before)) << "that may have been in another tab";
}

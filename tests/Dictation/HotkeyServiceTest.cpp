#include "Dictation/HotkeyService.h"

#include "FakeKeys.h"
#include "ManualClock.h"
#include "Support.h"

using namespace std::chrono_literals;

namespace {

constexpr int q = 12, space = 49, arrow = 123, moment = 1000;
constexpr int option = Key::rightOption, leftOption = Key::leftOption, shift = Key::leftShift, control = Key::leftControl;
const HotkeyBinding rightOption{.primaryKeyCode = option, .requiredModifiers = Modifier::option};
const HotkeyBinding leftShift{.primaryKeyCode = shift, .requiredModifiers = Modifier::shift};
const HotkeyBinding shiftedOption{.primaryKeyCode = option, .requiredModifiers = Modifier::option | Modifier::shift};
const HotkeyBinding controlSpace{
    .mode = HotkeyBinding::Mode::KeyCombo, .primaryKeyCode = space, .requiredModifiers = Modifier::control};

struct Watched
{
    ManualClock clock;
    FakeKeys keys{clock};
    HotkeyService service{keys, clock};
    std::string told;

    explicit Watched(const HotkeyBinding &binding)
    {
        service.onToggle = [this](bool isPressed) { told += isPressed ? "(" : ")"; };
        service.onDiscard = [this] { told += "x"; };
        service.registerBinding(binding);
    }
};

} // namespace

TEST(HotkeyService, tellsHoldsFromTyping)
{
    // A negative step lets the key go.
    const struct { const char *name; HotkeyBinding binding; QList<int> steps; const char *told; } cases[] = {
        {"beside its twin", rightOption, {leftOption, option, -option, -leftOption}, "()"},
        {"whatever else is held", rightOption, {shift, option, -shift, arrow, -arrow, -option}, "()"},
        {"bouncing", rightOption, {option, -option, option, -option, moment, option}, "()("},
        {"as AltGr", rightOption, {option, q, -q, q, -q, -option, moment, option, -option}, "(x()"},
        {"a left key beside its twin", leftShift, {shift, Key::rightShift, -shift}, "()"},
        {"a left key with another modifier", leftShift, {control, shift, -shift}, ""},
        {"with Shift before it or after it", shiftedOption, {shift, option, -option, moment, -shift, moment, option, shift, -shift, -option}, "()()"},
        {"Shift for a capital typed with AltGr", shiftedOption, {option, q, -q, shift, q, -q, -shift, -option}, ""},
        {"a combination ends with its key", controlSpace, {control, space, q, -control, shift, -space}, "()"},
        {"a combination wants its modifiers alone", controlSpace, {space, -space, control, shift, space, -space}, ""},
    };
    for (const auto &[name, binding, steps, told] : cases) {
        Watched watched(binding);
        for (const int step : steps) {
            if (step == moment)
                watched.keys.ahead += 60ms; // the program may be late for all of them
            else if (step < 0)
                watched.keys.release(-step);
            else
                watched.keys.press(step);
        }
        EXPECT_EQ(watched.told, told) << name;
    }
}

TEST(HotkeyService, aLockedScreenEndsAHoldAndBeginsNone)
{
    Watched watched(rightOption);
    watched.keys.press(option);
    watched.keys.setIgnoresPresses(true);
    watched.keys.release(option);
    watched.keys.ahead += 60ms;
    watched.keys.tap(option);
    EXPECT_EQ(watched.told, "()");
}

TEST(HotkeyService, aNewBindingReleasesTheHoldButUnregisteringIsSilent)
{
    Watched watched(rightOption);
    watched.keys.press(option);
    watched.service.registerBinding(rightOption);
    EXPECT_EQ(watched.told, "()");
    watched.keys.release(option);

    watched.clock.advance(2s);
    watched.keys.press(option);
    EXPECT_EQ(watched.service.lastPressUptime(), 2);
    watched.service.unregister();
    watched.keys.release(option);
    EXPECT_EQ(watched.told, "()(");
}

#include "App/Hotkeys/HotkeyBindingCapture.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace Modifier;
using enum HotkeyBinding::Mode;
using enum KeyEvent::Kind;

TEST(HotkeyBinding, isCapturedFromPressesAndLabelled)
{
    const struct { KeyEvent event; std::optional<HotkeyBinding> binding; } cases[] = {
        {{FlagsChanged, 54, command | shift | 0x10}, {{SingleModifier, 54, 0, command, false, u"Right Super"_s}}},
        {{FlagsChanged, 63, function}, {{SingleModifier, 63, 0, function, false, u"Scroll Lock"_s}}},
        {{FlagsChanged, 59, control}, {{SingleModifier, 59, 0, control, false, u"Left Ctrl"_s}}},
        {{FlagsChanged, 63, function | control}, {{DualChord, 63, 59, control, true, u"Scroll Lock + Left Ctrl"_s}}},
        {{FlagsChanged, 62, function}, {{DualChord, 63, 62, control, true, u"Scroll Lock + Right Ctrl"_s}}},
        {{KeyDown, 49, command | 0x10008}, {{KeyCombo, 49, 0, command, false, u"Super+Space"_s}}},
        {{KeyDown, 40, all}, {{KeyCombo, 40, 0, all, false, u"Ctrl+Alt+Shift+Super+Scroll Lock+K"_s}}},
        {{KeyDown, 96}, {{KeyCombo, 96, 0, 0, false, u"F5"_s}}},
        {{KeyDown, 18, control}, {{KeyCombo, 18, 0, control, false, u"Ctrl+1"_s}}},
        {{KeyDown, 0}, {}}, // the user needs it for typing
        {{KeyDown, 0, shift}, {}},
        {{FlagsChanged, 58, command}, {}},
        {{FlagsChanged, 57, function | control}, {}},
        {{KeyDown, 49, command, true}, {}},
        {{KeyDown, 54, command}, {}},
        {{KeyUp, 49}, {}},
    };
    for (const auto &[event, binding] : cases)
        EXPECT_EQ(HotkeyBindingCapture::capture(event), binding) << "key " << event.keyCode << ", flags " << event.flags;
}

/*
 * Turns hotkey bindings into names that the user reads, and into JSON and back. One table gives
 * each known key code its name; keyCodeSymbol searches it, and refreshLabel joins the results
 * according to the mode. The label is a stored copy, so whoever changes the mode, a key or the
 * modifiers has to call refreshLabel afterwards. It also takes part in operator==, so two bindings
 * with the same keys but different labels are unequal.
 */
#include "Settings/HotkeyBinding.h"

#include "Platform/Cases.h"
#include "Platform/Json.h"

using namespace Qt::StringLiterals;

// toJson stores these words. If one is renamed, bindings stored under the old word can no longer
// be read.
CASES(HotkeyBinding::Mode, {SingleModifier, u"singleModifier"}, {KeyCombo, u"keyCombo"}, {DualChord, u"dualChord"})

// clang-format off
static constexpr std::pair<KeyCode, QStringView> keyNames[] = {
    {54, u"Right Super"}, {55, u"Left Super"}, {56, u"Left Shift"}, {60, u"Right Shift"}, {58, u"Left Alt"},
    {61, u"Right Alt"}, {59, u"Left Ctrl"}, {62, u"Right Ctrl"}, {63, u"Scroll Lock"}, {57, u"Caps Lock"},
    {36, u"Return"}, {48, u"Tab"}, {49, u"Space"}, {51, u"Backspace"}, {53, u"Esc"}, {117, u"Delete"}, {114, u"Insert"},
    {115, u"Home"}, {119, u"End"}, {116, u"Page Up"}, {121, u"Page Down"},
    {123, u"Left"}, {124, u"Right"}, {125, u"Down"}, {126, u"Up"},
    {122, u"F1"}, {120, u"F2"}, {99, u"F3"}, {118, u"F4"}, {96, u"F5"}, {97, u"F6"}, {98, u"F7"}, {100, u"F8"},
    {101, u"F9"}, {109, u"F10"}, {103, u"F11"}, {111, u"F12"}, {105, u"F13"}, {107, u"F14"}, {113, u"F15"},
    {0, u"A"}, {1, u"S"}, {2, u"D"}, {3, u"F"}, {4, u"H"}, {5, u"G"}, {6, u"Z"}, {7, u"X"}, {8, u"C"}, {9, u"V"},
    {11, u"B"}, {12, u"Q"}, {13, u"W"}, {14, u"E"}, {15, u"R"}, {16, u"Y"}, {17, u"T"}, {31, u"O"}, {32, u"U"},
    {34, u"I"}, {35, u"P"}, {37, u"L"}, {38, u"J"}, {40, u"K"}, {45, u"N"}, {46, u"M"},
    {18, u"1"}, {19, u"2"}, {20, u"3"}, {21, u"4"}, {23, u"5"}, {22, u"6"}, {26, u"7"}, {28, u"8"}, {25, u"9"}, {29, u"0"},
    {10, u"<"}, {24, u"="}, {27, u"-"}, {30, u"]"}, {33, u"["}, {39, u"'"}, {41, u";"}, {42, u"\\"}, {43, u","},
    {44, u"/"}, {47, u"."}, {50, u"`"},
    {82, u"Keypad 0"}, {83, u"Keypad 1"}, {84, u"Keypad 2"}, {85, u"Keypad 3"}, {86, u"Keypad 4"}, {87, u"Keypad 5"},
    {88, u"Keypad 6"}, {89, u"Keypad 7"}, {91, u"Keypad 8"}, {92, u"Keypad 9"}, {65, u"Keypad ."}, {67, u"Keypad *"},
    {69, u"Keypad +"}, {75, u"Keypad /"}, {78, u"Keypad -"}, {81, u"Keypad ="}, {76, u"Keypad Enter"}, {71, u"Num Lock"},
    // No Mac has these; 256 and the X server's number.
    {363, u"Print"}, {383, u"Pause"}, {377, u"Mute"}, {378, u"Volume Down"}, {379, u"Volume Up"}, {428, u"Play"},
    {430, u"Stop"}, {429, u"Previous"}, {427, u"Next"}, {450, u"F16"}, {451, u"F17"}, {452, u"F18"}, {453, u"F19"},
    {454, u"F20"}, {455, u"F21"}, {456, u"F22"}, {457, u"F23"}, {458, u"F24"},
};
// clang-format on

static QString modifierNames(ModifierFlags flags)
{
    // The order here is the order in the label: control and shift give "Ctrl+Shift+", whichever
    // bits stand for them.
    static constexpr std::pair<ModifierFlags, QStringView> names[] = {
        {Modifier::control, u"Ctrl+"},  {Modifier::option, u"Alt+"},           {Modifier::shift, u"Shift+"},
        {Modifier::command, u"Super+"}, {Modifier::function, u"Scroll Lock+"},
    };
    QString text;
    for (const auto &[flag, name] : names)
        if (flags & flag)
            text += name;
    return text;
}

QString HotkeyBinding::keyCodeSymbol(KeyCode code)
{
    for (const auto &[known, name] : keyNames)
        if (known == code)
            return name.toString();
    // A code that the table lacks still gets a label, such as "Key 200".
    return u"Key %1"_s.arg(code);
}

std::optional<KeyCombination> HotkeyBinding::combination() const
{
    // The mode decides and not the flags, because a binding of another mode may carry
    // requiredModifiers too, as the default hotkeys do.
    return mode == Mode::KeyCombo ? std::optional(KeyCombination{primaryKeyCode, requiredModifiers}) : std::nullopt;
}

void HotkeyBinding::refreshLabel()
{
    // The label starts afresh from the primary key, so repeated calls don't pile up names.
    label = keyCodeSymbol(primaryKeyCode);
    // A combination puts its modifiers in front, as in "Ctrl+Space". A chord puts the second key
    // behind: codes 63 and 59 give "Scroll Lock + Left Ctrl". A single modifier with a second code
    // shows that one first; there 0 means that it has none, although the table has a name for 0.
    if (mode == Mode::KeyCombo)
        label.prepend(modifierNames(requiredModifiers));
    else if (mode == Mode::DualChord)
        label += " + "_L1 + keyCodeSymbol(secondaryKeyCode);
    else if (secondaryKeyCode != 0)
        label.prepend(keyCodeSymbol(secondaryKeyCode) + " + "_L1);
}

std::optional<HotkeyBinding> HotkeyBinding::fromJson(const QJsonObject &object)
{
    HotkeyBinding binding;
    // A mode that is absent or no string becomes an empty text, which matches none of the three
    // words, so the whole binding is refused.
    const auto mode = Cases::fromRawValue<Mode>(object["mode"_L1].toString());
    if (!mode
        || !Json::read(object, "primaryKeyCode"_L1, binding.primaryKeyCode, "secondaryKeyCode"_L1,
                       binding.secondaryKeyCode, "requiredModifiers"_L1, binding.requiredModifiers,
                       "flexibleControl"_L1, binding.flexibleControl, "label"_L1, binding.label))
        return std::nullopt;
    binding.mode = *mode;
    return binding;
}

QJsonObject HotkeyBinding::toJson() const
{
    // The names of the members have to match those that fromJson reads.
    return {
        {"mode"_L1, Cases::rawValue(mode)},        {"primaryKeyCode"_L1, primaryKeyCode},
        {"secondaryKeyCode"_L1, secondaryKeyCode}, {"requiredModifiers"_L1, qint64(requiredModifiers)},
        {"flexibleControl"_L1, flexibleControl},   {"label"_L1, label},
    };
}

#include "moc_HotkeyBinding.cpp"

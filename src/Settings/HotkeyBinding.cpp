#include "Settings/HotkeyBinding.h"

#include "Platform/Cases.h"
#include "Platform/Json.h"

using namespace Qt::StringLiterals;

CASES(HotkeyBinding::Mode, {SingleModifier, u"singleModifier"}, {KeyCombo, u"keyCombo"}, {DualChord, u"dualChord"})

// clang-format off
static constexpr std::pair<KeyCode, QStringView> keyNames[] = {
    {36, u"Return"}, {48, u"Tab"}, {49, u"Space"}, {51, u"Delete"}, {53, u"Esc"},
    {54, u"Right ⌘"}, {55, u"Left ⌘"}, {56, u"Left ⇧"}, {58, u"Left ⌥"}, {59, u"Left ⌃"},
    {60, u"Right ⇧"}, {61, u"Right ⌥"}, {62, u"Right ⌃"}, {63, u"Fn"},
    {122, u"F1"}, {120, u"F2"}, {99, u"F3"}, {118, u"F4"}, {96, u"F5"}, {97, u"F6"}, {98, u"F7"}, {100, u"F8"},
    {101, u"F9"}, {109, u"F10"}, {103, u"F11"}, {111, u"F12"}, {105, u"F13"}, {107, u"F14"}, {113, u"F15"},
    {0, u"A"}, {1, u"S"}, {2, u"D"}, {3, u"F"}, {4, u"H"}, {5, u"G"}, {6, u"Z"}, {7, u"X"}, {8, u"C"}, {9, u"V"},
    {11, u"B"}, {12, u"Q"}, {13, u"W"}, {14, u"E"}, {15, u"R"}, {16, u"Y"}, {17, u"T"}, {31, u"O"}, {32, u"U"},
    {34, u"I"}, {35, u"P"}, {37, u"L"}, {38, u"J"}, {40, u"K"}, {45, u"N"}, {46, u"M"},
};
// clang-format on

static QString modifierSymbols(ModifierFlags flags)
{
    static constexpr std::pair<ModifierFlags, QStringView> glyphs[] = {
        {Modifier::control, u"⌃"}, {Modifier::option, u"⌥"},     {Modifier::shift, u"⇧"},
        {Modifier::command, u"⌘"}, {Modifier::function, u"Fn "},
    };
    QString symbols;
    for (const auto &[flag, glyph] : glyphs)
        if (flags & flag)
            symbols += glyph;
    return symbols;
}

QString HotkeyBinding::keyCodeSymbol(KeyCode code)
{
    for (const auto &[known, name] : keyNames)
        if (known == code)
            return name.toString();
    return u"Key %1"_s.arg(code);
}

void HotkeyBinding::refreshLabel()
{
    label = keyCodeSymbol(primaryKeyCode);
    if (mode == Mode::KeyCombo)
        label.prepend(modifierSymbols(requiredModifiers));
    else if (mode == Mode::DualChord)
        label += " + "_L1 + keyCodeSymbol(secondaryKeyCode);
}

std::optional<HotkeyBinding> HotkeyBinding::fromJson(const QJsonObject &object)
{
    HotkeyBinding binding;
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
    return {
        {"mode"_L1, Cases::rawValue(mode)},        {"primaryKeyCode"_L1, primaryKeyCode},
        {"secondaryKeyCode"_L1, secondaryKeyCode}, {"requiredModifiers"_L1, qint64(requiredModifiers)},
        {"flexibleControl"_L1, flexibleControl},   {"label"_L1, label},
    };
}

#include "moc_HotkeyBinding.cpp"

/*
 * Fixed data that ties kinds of application to the way text dictated into them is treated. Each
 * word list stands for one kind, and the kind names a row of settings in `profiles`. The words are
 * in lower case and are views of string literals, so they own no text and need no set-up at run
 * time.
 */
#pragma once

#include "Dictation/Text/DictationAppProfile.h"

/// The five profiles, and the words in an application's identifier that lead to each.
namespace AppProfileTable {

using Kind = DictationAppProfile::Kind;

// Designated initialisers must keep the order in which `DictationAppProfile` declares its fields,
// and a switch left out keeps that type's default. Shell names `shellSafe` alone, and only Email
// names `endsWithPunctuation`.
inline constexpr DictationAppProfile profiles[] = {
    {.kind = Kind::Shell, .shellSafe = true, .styleHint = u"Shell/command text. Preserve tokens exactly."},
    {.kind = Kind::Code,
     .stripsFillers = true,
     .styleHint =
         u"Developer note or commit-style text. Keep identifiers, paths, and code tokens intact. Light cleanup only."},
    {.kind = Kind::Chat,
     .stripsFillers = true,
     .styleHint = u"Short chat message. Casual, concise. Prefer one or two sentences. No formal sign-off."},
    {.kind = Kind::Email,
     .stripsFillers = true,
     .endsWithPunctuation = true,
     .structuresLists = true,
     .styleHint =
         u"Polished email body. Full sentences, ready to send. No filler. Keep greetings/sign-offs if present."},
    {.kind = Kind::Prose,
     .stripsFillers = true,
     .structuresLists = true,
     .styleHint = u"Clear written prose. Full sentences. Professional but natural."},
};

inline constexpr QStringView shellWords[] = {u"terminal", u"iterm",   u"kitty", u"alacritty", u"warp",
                                             u"ghostty",  u"wezterm", u"cmux",  u"tabby"};

inline constexpr QStringView chatWords[] = {u"slack",  u"discord",   u"telegram", u"messages", u"whatsapp",
                                            u"signal", u"tinyspeck", u"imessage", u"element"};

// Entries can lie inside one another: "airmail" contains "mail", so a search for parts already
// succeeds with the shorter one.
inline constexpr QStringView emailWords[] = {u"mail", u"outlook", u"spark", u"airmail", u"mimestream", u"superhuman"};

inline constexpr QStringView proseWords[] = {u"pages", u"word",    u"docs.google", u"notion",
                                             u"bear",  u"ulysses", u"iawriter",    u"craft"};

inline constexpr QStringView codeWords[] = {u"cursor", u"code", u"xcode",    u"sublime", u"jetbrains",
                                            u"zed",    u"nova", u"textmate", u"vim",     u"emacs"};

/// Desktop entries of Linux that have none of these words.
inline constexpr QStringView linuxShellWords[] = {u"konsole",    u"xterm", u"rxvt",    u"foot",   u"tilix",
                                                  u"terminator", u"guake", u"yakuake", u"ptyxis", u"gnome.console"};
// "android-studio" and "androidstudio" both have to be here, as neither contains the other.
// "kde.kate" keeps its prefix, so "kate" alone in some longer identifier doesn't count.
inline constexpr QStringView linuxCodeWords[] = {
    u"kde.kate", u"kdevelop", u"qtcreator", u"geany", u"gnome.builder", u"codium",         u"intellij",
    u"pycharm",  u"webstorm", u"phpstorm",  u"clion", u"goland",        u"android-studio", u"androidstudio"};

} // namespace AppProfileTable

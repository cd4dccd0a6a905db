#pragma once

#include "Dictation/Text/Tables/TextRule.h"

/// The tables of `ArticulateService`. Each runs in its order. A word goes or changes only where it can mean nothing else.
namespace ArticulateRules {

/// What is between blanks, without the marks around it; quoted words together.
inline const Expression word(
    uR"~((?<!\S)\.{1,2}(?=\s\w)|"[^"\n]+"|“[^”\n]+”|`[^`\n]+`|(?<![^\s("'“])[^\s("'“](?:\S*[^\s.,;:!?)"'”])?)~");
/// Names, paths, flags and commands stay as they were said: "main.cpp", "--force", "iPhone", "x86".
inline const Expression codeSign(
    uR"(^["“`-]|^\.\w|^\.{1,2}$|[/\\_@=~$#*+<>{}|&^%]|::|\w\w[.:]\w|\w[.:]\w\w|\p{Ll}\p{Lu}|\p{L}\d|\d\p{L}|\w\(|\w-\w)");
/// "b-b-button", but not "D-Day"
inline const TextRule stammer{Expression(uR"((?i)(?<![\w-])([a-z]{1,3})-(?:\1-)+(?=\1[a-z]))"), u""};

/// Words go only where they mean nothing. Elsewhere "actually", "oh" and "well" correct what was said, "okay" agrees, "so"
/// tells a reason, "just" means "only", "like" means "about", and "basically" means "not quite".
inline const TextRule plainWords[] = {
    // "Well, I think …", "look i think …"
    {Expression(uR"((?i)^(?:(?:oh|ah|hmm|well|look)(?:\s*,\s*|\s+(?=(?:i|we)\b)))+)"), u""},
    {Expression(uR"((?i)(?<=^|[.!?]\s)(?:you know|honestly|so yeah|the thing is)\s*,\s*)"), u""},
    // "It hangs because, you know, the disk is full."
    {Expression(uR"((?i)\b(?:and|but|or|because|is|are|was|were)\K,\s*(?:you know|honestly)\s*,\s*)"), u" "},
    // "It works, you know."
    {Expression(uR"((?i),\s*(?:you know|honestly)\s*(?=[.!]|$))"), u""},
    {Expression(uR"((?i)^(?:can you please|i need you to)\s+(?!not\b))"), u"Please "},
    {Expression(uR"((?i)\bgonna\b)"), u"going to"},
    {Expression(uR"((?i)\bwanna\b)"), u"want to"},
    {Expression(uR"((?i)(?:'ve|\s+have)\s+gotta\b)"), u" have to"},
    {Expression(uR"((?i)(?:'s|\s+has)\s+gotta\b)"), u" has to"},
    {Expression(uR"((?i)\bgotta\b)"), u"have to"},
    {Expression(uR"((?i)\bkinda\b)"), u"kind of"},
    {Expression(uR"((?i)\bsorta\b)"), u"sort of"},
    {Expression(uR"((?i)\bcuz\b)"), u"because"},
};

/// How an order begins.
inline constexpr QStringView verbs[] = {
    u"add",    u"build",   u"change",  u"check",     u"clean",    u"close",  u"commit",   u"convert",
    u"create", u"delete",  u"deploy",  u"disable",   u"document", u"enable", u"ensure",   u"explain",
    u"find",   u"fix",     u"hide",    u"implement", u"install",  u"keep",   u"list",     u"log",
    u"make",   u"merge",   u"move",    u"open",      u"push",     u"put",    u"refactor", u"remove",
    u"rename", u"replace", u"review",  u"run",       u"send",     u"set",    u"ship",     u"show",
    u"start",  u"stop",    u"support", u"test",      u"turn",     u"update", u"use",      u"write"};

} // namespace ArticulateRules

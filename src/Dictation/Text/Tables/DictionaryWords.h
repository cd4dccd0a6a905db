/*
 * Word tables for a dictionary that turns what was heard into what is written. `productSeed` is
 * the present stock, while `retiredProductFinds` and `formerSeed` describe entries of older ones.
 * Some finds, such as "cursor ide" and "iterm2", are in both seeds with different replacements, so
 * only the whole pair tells an old entry from a present one. `beforeNames` and `beforeVerbs` judge
 * a name by the word in front of it; "does" is in both, so the order in which they are asked can
 * matter.
 */
#pragma once

#include <QStringView>

/// The fixed words of the user dictionary.
namespace DictionaryWords {

// Finds too common to be replaced wherever they occur: with "to" as a find, a great many sentences
// would change. A comparison has to take the whole find, since the seed "the notch" begins with a
// blocked word.
inline constexpr QStringView blockedFinds[] = {
    u"a",   u"an", u"the", u"this", u"that", u"these", u"those", u"i",  u"me", u"my",   u"we",
    u"you", u"it", u"its", u"to",   u"of",   u"for",   u"in",    u"on", u"at", u"as",   u"or",
    u"and", u"is", u"are", u"was",  u"be",   u"do",    u"use",   u"so", u"if", u"idea", u"continue"};

/// Earlier versions put these into every dictionary.
inline constexpr QStringView retiredProductFinds[] = {u"cursor", u"claude", u"codex", u"grok",
                                                      u"vaviru", u"vessa",  u"iterm", u"vscode"};

// The tables fill it by position, as `{find, replace}`. Both fields have the same type, so
// swapping them here would turn every entry round without an error. The views own nothing and must
// not outlive the text they point at; here that is literals.
struct Pair
{
    // In lower case in both seeds. Several finds may share a replacement: "brill haven", "bril
    // haven" and "grill haven" all give "Brillhaven".
    QStringView find;
    // Carries its own capitals and blanks: "iterm 2" leads to "iTerm2", without the blank.
    QStringView replace;
};

/// What a new dictionary begins with. These write names as they are written, and change no word.
inline constexpr Pair productSeed[] = {
    {u"brill haven", u"Brillhaven"},
    {u"brillhaven", u"Brillhaven"},
    {u"brill-haven", u"Brillhaven"},
    {u"brillhavens", u"Brillhaven"},
    {u"brill heaven", u"Brillhaven"},
    {u"bril haven", u"Brillhaven"},
    {u"drill haven", u"Brillhaven"},
    {u"grill haven", u"Brillhaven"},
    {u"the notch", u"the notch"},
    {u"mac notch", u"Mac notch"},
    {u"macbook notch", u"MacBook notch"},
    {u"hey vessa", u"hey vessa"},
    {u"okay vessel", u"okay vessel"},
    {u"ok vessel", u"ok vessel"},
    {u"okay vessa", u"okay vessa"},
    {u"bh id", u"BH-id"},
    {u"bh ids", u"BH-ids"},
    {u"cursor ide", u"Cursor IDE"},
    {u"claude code", u"Claude Code"},
    {u"anthropic claude", u"Anthropic Claude"},
    {u"openai codex", u"OpenAI Codex"},
    {u"codex cli", u"Codex CLI"},
    {u"grok build", u"Grok Build"},
    {u"xai grok", u"xAI Grok"},
    {u"vaviru agent", u"Vaviru agent"},
    {u"ghosty terminal", u"Ghostty terminal"},
    {u"ghostty", u"Ghostty"},
    {u"iterm 2", u"iTerm2"},
    {u"iterm2", u"iTerm2"},
    {u"vs code", u"VS Code"},
    {u"visual studio code", u"Visual Studio Code"},
};

/// After any other word, "vs code" compares something with code.
inline constexpr QStringView beforeNames[] = {
    u"in",    u"into",   u"inside", u"on",    u"to",     u"from",    u"with",    u"of",      u"for", u"via",
    u"the",   u"my",     u"your",   u"our",   u"this",   u"a",       u"and",     u"or",      u"is",  u"if",
    u"when",  u"does",   u"has",    u"that",  u"but",    u"because", u"than",    u"like",    u"run", u"use",
    u"using", u"open",   u"start",  u"close", u"launch", u"reopen",  u"restart", u"install", u"im",  u"mit",
    u"von",   u"aus",    u"für",    u"das",   u"dem",    u"und",     u"oder",    u"wenn",    u"ist", u"hat",
    u"öffne", u"starte", u"nutze",  u"dans",  u"avec",   u"et",      u"en",      u"el",      u"con", u"y",
    u"del",   u"no",     u"do",     u"o",     u"com",    u"e",       u"abre",    u"nel"};

/// "Let Claude code it", "did Grok build that?"
inline constexpr QStringView beforeVerbs[] = {u"let", u"did", u"does", u"can", u"could", u"should", u"will", u"would"};

/// Earlier versions put these into every dictionary too. They spoil ordinary sentences: "the right option for the job".
inline constexpr Pair formerSeed[] = {
    {u"right option", u"Right ⌥"},
    {u"right command", u"Right ⌘"},
    {u"continue session", u"continue_session"},
    {u"push to type", u"Press-to-Type"},
    {u"press to type", u"Press-to-Type"},
    {u"push to talk", u"Press-to-Talk"},
    {u"press to talk", u"Press-to-Talk"},
    {u"open cursor", u"open Cursor"},
    {u"cursor agent", u"Cursor"},
    {u"cursor ide", u"Cursor"},
    {u"anthropic claude", u"Claude"},
    {u"openai codex", u"Codex"},
    {u"codex cli", u"Codex"},
    {u"xai grok", u"Grok"},
    {u"vaviru agent", u"Vaviru"},
    {u"ghosty terminal", u"Ghostty"},
    {u"iterm 2", u"iTerm"},
    {u"iterm2", u"iTerm"},
    {u"visual studio code", u"VS Code"},
};

} // namespace DictionaryWords

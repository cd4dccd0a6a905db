#pragma once

#include "Dictation/Text/Tables/TextRule.h"

/// The tables of `TranscriptFormatter`. Each runs in its order.
namespace FormatterRules {

/// "The the button". Most other words may well stand there twice: "check it in in a separate commit".
inline const TextRule repeatedWord{Expression(uR"(\b(a|(?i:the|to))(?:\s+(?i:\1)\b)+)"), u"\\1"};

/// The word, and the marks that belong to it. Capitals are an abbreviation, a number's "um" a unit, and "um and uh" are
/// what somebody speaks about.
inline const Expression filler(
    uR"((?:\b[Uu][hm]+ (?:and|or) u[hm]+\b|\b[Uu]h huh\b|[0-9]\s+um\b)(*SKIP)(*FAIL)|(?<=^|[\s—–…]|\.\.)(?<word>[Uu]hm+|[Uu]m+|[Uu]+h+|[Ee]rm+|[ÄäÖö]h+m*))"
    uR"((?<marks>(?:[,;!?…—–]|\.{2,})+|[.:-](?=\s|$)|(?=\s|$)))");

/// What needs a comma behind it: a clause, as in "If it fails, call me", a short answer, an item of a list.
inline const Expression wantsCommaBehind(
    uR"((?i)(?:^|[.!?…\n]\s*)(?:(?:and|but|so|und|aber)\s+)?(?:(?:if|when|whenever|while|once|after|before|although|though|since|unless|until|because|as)\s)"
    uR"([^,.!?]*|(?:wenn|falls|sobald|nachdem|bevor|obwohl|weil|während|solange)\s[^,.!?]*)"
    uR"(|yes|no|yeah|ok|okay|well|right|sorry|thanks|ja|nein|gut|danke|(?:hi|hello|hey|hallo)(?:\s+\w+)?)$)"
    uR"(|,\s*(?!(?:and|or|but|so|because|und|oder|aber)$)\S+$)");
/// What needs a comma before it: "It works, uh, but slowly".
inline const Expression wantsCommaBefore(
    uR"((?i)^\s*(?:(?:but|which|yet|although|though|whereas|dass|ob|weil|wenn|aber|sondern|denn|damit|obwohl|bevor|nachdem|sodass|falls|sobald|wobei)\b)"
    uR"(|[\w'’-]+(?:\s+[\w'’-]+)?,\s+(?:and|or)\b))");

inline const TextRule layout[] = {
    {Expression(uR"([^\S\n]+)"), u" "},
    {Expression(uR"( ?\n ?)"), u"\n"},
    {Expression(uR"(\n{3,})"), u"\n\n"},
};

inline const Expression spaceBeforePunctuation(uR"(\s+(?=[,;:!?…]|\.(?!\.?/)))");

inline const TextRule punctuationSpacing[] = {
    // "1,000", "10:30" and "std::vector" stay whole.
    {Expression(uR"((;|(?<![0-9]),|,(?![0-9]))([A-Za-z0-9]))"), u"\\1 \\2"},
    // Not "../src", "cd .." or "main..next".
    {Expression(uR"((?<=\p{L})\.{2,}(?=\s|$))"), u"..."},
    {Expression(uR"(([)\]}])([A-Za-z]))"), u"\\1 \\2"},
    // Every pair of quotes matches, so that a closing one never counts as an opening one.
    {Expression(uR"~("(?|\s+([^"]+?)\s+|([^"]*))")~"), u"\"\\1\""},
};

/// "So i think" becomes "So I think". The flag "-i" and the counter of a loop stay.
inline const TextRule loneI{
    Expression(
        uR"((?:-i\b|\b(?i:for|let|int|press|index|variable|counter|column|row|letter|flag|option|and j|i and)\s+i\b)(*SKIP)(*FAIL)|(?<![\w./-])i(?![\w/-]|\.\w))"),
    u"I"};

} // namespace FormatterRules

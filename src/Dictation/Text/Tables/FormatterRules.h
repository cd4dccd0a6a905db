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

/// Where a comma beside a hesitation, here "¦", is the sentence's own. One too few is better than one too many.
inline const Expression ownCommas[] = {
    // "Yes¦do that", "Second¦renew the passport", "Hi Ann¦can you send it?"
    Expression(
        uR"((?i)(?:^|[.!?…\n]\s*)(?:yes|no|yeah|ok|okay|ja|nein|first|second|third|(?:hi|hello|hey|hallo)\s+\w+)¦)"),
    // "If you can¦send it", but not "If you¦can, send it", "If it was¦in the¦way move it" and "When is the train¦due?"
    Expression(
        uR"((?i)(?:^|[.!?…\n]\s*)(?:(?:and|but|so)\s+)?)"
        uR"((?:if|when(?![^.!]*\?)|whenever|once|while|unless|although|as soon as|wenn|falls|sobald)\s)"
        uR"(\S+\s[^,.!?]*(?<!\sis|\sare|\swas|\swere|\sa|\san|\sthe|\smy|\syour|\sour|\sof|\sto|\sfor|\sfrom|\swith|\sat|\sin|\son)¦[^,]*?(?:[.!?]|$))"),
    // "It works¦but slowly"
    Expression(uR"((?i)(?<!\b(?:and|und))¦(?:but|aber|sondern|dass|ob|weil)\b)"),
};
/// "Send it to Peter¦Paul": the second name may correct the first.
inline const Expression twoNames(uR"([^\s.!?…]\s\p{Lu}\p{L}+¦\p{Lu}\p{L})");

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

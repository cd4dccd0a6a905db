#pragma once

#include "Dictation/Text/Tables/TextRule.h"

// What is said twice on purpose: "five five two", "really really slow", "dash dash help".
#define NUMERALS                                                                                                          \
    R"((?:zero|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|(?:thir|four|fif|six|seven|eigh|nine)teen)" \
    R"(|(?:twen|thir|for|fif|six|seven|eigh|nine)ty|null|eins|zwei|drei|vier|fünf|sechs|sieben|acht|neun|zehn))"
#define EMPHASES "very|really|no|yes|bye|sehr|nein|ja"
#define SIGNS "oh|dot|dash|slash|colon|equals|plus|minus"
// As the first words of what is said twice: "four point four point one", "two by two by four".
#define OF_NUMBERS "(?:" NUMERALS "|" SIGNS "|point|by|times|hundred|thousand)"

/// The tables of `TranscriptFormatter`. Each runs in its order.
namespace FormatterRules {

/// "Is that right question mark" ends in one. "Add a question mark" and "a new line of code" speak of the mark itself.
inline const TextRule spokenPunctuation[] = {
    {Expression(uR"((?i)(?<!\ba|\bthe|\bno|\bthat|\bthis|\bone)\s+question\s+mark(?=[.?]?(?:\s*$|\s+\p{Lu})))"), u"?"},
    {Expression(
         uR"((?i)(?<!\ban|\bthe|\bno|\bthat|\bthis|\bone)\s+exclamation\s+(?:point|mark)(?=[.!]?(?:\s*$|\s+\p{Lu})))"),
     u"!"},
    {Expression(
         uR"((?i)(?<!\ba|\bthe|\beach|\bevery|\bthis|\bno|\bper)\s+new\s+paragraph\b(?!\s+(?:of|in|for|at)\b)[.,;:]?)"),
     u"\n\n"},
    {Expression(
         uR"((?i)(?<!\ba|\bthe|\beach|\bevery|\bthis|\bno|\bper)\s+new\s+line\b(?!\s+(?:of|in|for|at|character)\b)[.,;:]?)"),
     u"\n"},
};

/// "I meant, I meant"
inline const TextRule meantRepeat{Expression(uR"((?i)\b(I\s+meant?)\s*[,;:!?…—–-]*\s+\1\b)"), u"\\1"};
/// "The fact that that test had had a timeout" is English.
inline const TextRule repeatedWord{
    Expression(uR"((?i)\b(?!(?:that|had|)" EMPHASES "|" SIGNS "|" NUMERALS uR"()\b)([A-Za-z']+)(\s+\1\b)+)"), u"\\1"};

/// "in the in the", up to four words long
inline const TextRule repeatedPhrases[] = {
    {Expression(uR"((?i)\b(?!)" OF_NUMBERS uR"(\s+)" OF_NUMBERS uR"(\b)((?:[A-Za-z']+\s+){1}[A-Za-z']+)\s+\1\b)"),
     u"\\1"},
    {Expression(uR"((?i)\b(?!)" OF_NUMBERS uR"(\s+)" OF_NUMBERS uR"(\b)((?:[A-Za-z']+\s+){2}[A-Za-z']+)\s+\1\b)"),
     u"\\1"},
    {Expression(uR"((?i)\b(?!)" OF_NUMBERS uR"(\s+)" OF_NUMBERS uR"(\b)((?:[A-Za-z']+\s+){3}[A-Za-z']+)\s+\1\b)"),
     u"\\1"},
};

inline const TextRule stammers[] = {
    // "b-b-button": the last fragment must begin the word, and be no prefix as in "non-null" and "re-render".
    {Expression(
         uR"((?i)\b(?!(?:re|de|co|un|in|pre|non)-)(?:[a-z]{1,3}-){0,3}([a-z]{1,3})-(?=\1[a-z])([a-z]{3,})\b(?![A-Za-z0-9.-]*:))"),
     u"\\2"},
    // "the-the"
    {Expression(uR"((?i)(?<![\w-])(?!(?:bye|so|no|log|win|)" NUMERALS uR"()-)([A-Za-z]+)-\1\b(?!-))"), u"\\1"},
};

/// The word, and the marks that belong to it. Capitals are an abbreviation, a number's "um" a unit, and "um and uh" are
/// what somebody speaks about.
inline const Expression filler(
    uR"((?:\b[Uu][hm]+ (?:and|or) u[hm]+\b|\b[Uu]h huh\b|[0-9]\s+um\b)(*SKIP)(*FAIL)|(?<=^|[\s—–…]|\.\.)(?<word>[Uu]hm+|[Uu]m+|[Uu]+h+|[Ee]rm+|[ÄäÖö]h+m*))"
    uR"((?<marks>(?:[,;!?…—–]|\.{2,})+|[.:-](?=\s|$)|(?=\s|$)))");

/// In a row of numerals the commas stay, and none is a repeat by mistake: "five, uh, five, six".
inline const Expression numeral(uR"((?i)^(?:\d+|)" NUMERALS uR"()$)");
inline const Expression meantTwice(uR"((?i)[^\p{L}\s'’]|(?:^|\s)(?:)" EMPHASES uR"()$)");

/// Of the two commas around a hesitation, one stays if the sentence needs it anyway: "If it fails, um, call me". This
/// matches what needs a comma behind it: a clause, a short answer, an item of a list.
inline const Expression wantsCommaBehind(
    uR"((?i)(?:^|[.!?…\n]\s*)(?:(?:and|but|so|und|aber)\s+)?(?:(?:if|when|whenever|while|once|after|before|although|though|since|unless|until|because|as)\s)"
    uR"([^,.!?]*|(?:wenn|falls|sobald|nachdem|bevor|obwohl|weil|während|solange)\s[^,.!?]*)"
    uR"(|yes|no|yeah|ok|okay|well|right|sorry|hi|hello|thanks|ja|nein|gut|hallo|danke|hey(?:\s+\w+)?)$)"
    uR"(|,\s*(?!(?:and|or|but|so|because|und|oder|aber)$)\S+$)");
/// What needs a comma before it: "It works, uh, but slowly".
inline const Expression wantsCommaBefore(
    uR"((?i)^\s*(?:(?:but|which|yet|although|though|whereas|dass|ob|weil|wenn|aber|sondern|denn|damit|obwohl|bevor|nachdem|sodass|falls|sobald|wobei)\b)"
    uR"(|[\w'’-]+(?:\s+[\w'’-]+)?,\s+(?:and|or)\b))");

/// A first item without a second is none: "our number one priority". Nor is "the number one bug and the number two".
inline const Expression listTrigger(
    uR"((?is)\bbullet\s+(?:one|1)\s.*\sbullet\s+(?:two|2)\s)"
    uR"(|(?<!\bthe |\bour |\bmy |\byour |\bits |\ba |\bis |\bstep )\bnumber\s+(?:one|1)\s(?!(?:is|was|and|or)\b).*)"
    uR"((?<!\bthe|\bour|\bmy|\byour|\bits|\ba|\bis|\bstep)\snumber\s+(?:two|2)\s)");

inline const TextRule listItems[] = {
    {Expression(uR"((?i)(?:^|\s)bullet\s+(?:one|1|first)\s+)"), u"\n• "},
    {Expression(uR"((?i)\s+bullet\s+(?:two|2|second)\s+)"), u"\n• "},
    {Expression(uR"((?i)\s+bullet\s+(?:three|3|third)\s+)"), u"\n• "},
    {Expression(uR"((?i)\s+bullet\s+(?:four|4|fourth)\s+)"), u"\n• "},
    {Expression(uR"((?i)\s+bullet\s+(?:five|5|fifth)\s+)"), u"\n• "},
    {Expression(uR"((?i)(?:^|\s)number\s+(?:one|1|first)\s+)"), u"\n1. "},
    {Expression(uR"((?i)\s+number\s+(?:two|2|second)\s+)"), u"\n2. "},
    {Expression(uR"((?i)\s+number\s+(?:three|3|third)\s+)"), u"\n3. "},
    {Expression(uR"((?i)\s+number\s+(?:four|4|fourth)\s+)"), u"\n4. "},
    {Expression(uR"((?i)\s+number\s+(?:five|5|fifth)\s+)"), u"\n5. "},
};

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

#undef NUMERALS
#undef EMPHASES
#undef SIGNS
#undef OF_NUMBERS

#pragma once

#include "Dictation/Text/Tables/TextRule.h"

/// The tables of `TranscriptFormatter`. Each runs in its order.
namespace FormatterRules {

inline const TextRule spokenPunctuation[] = {
    {Expression(uR"((?i)\s+question\s+mark\b)"), u"?"},
    {Expression(uR"((?i)\s+exclamation\s+(?:point|mark)\b)"), u"!"},
    {Expression(uR"((?i)\s+new\s+paragraph\b)"), u"\n\n"},
    {Expression(uR"((?i)\s+new\s+line\b)"), u"\n"},
};

inline const TextRule meantRepeat{Expression(uR"((?i)\b(I\s+meant?)\s*[,;:!?…—–-]*\s+\1\b)"), u"\\1"};
inline const TextRule repeatedWord{Expression(uR"((?i)\b([A-Za-z']+)(\s+\1\b)+)"), u"\\1"};

inline const TextRule repeatedPhrases[] = {
    {Expression(uR"((?i)\b((?:[A-Za-z']+\s+){1}[A-Za-z']+)\s+\1\b)"), u"\\1"},
    {Expression(uR"((?i)\b((?:[A-Za-z']+\s+){2}[A-Za-z']+)\s+\1\b)"), u"\\1"},
    {Expression(uR"((?i)\b((?:[A-Za-z']+\s+){3}[A-Za-z']+)\s+\1\b)"), u"\\1"},
};

inline const TextRule stammers[] = {
    // The last fragment must begin the word: "non-null" is no stammer.
    {Expression(uR"((?i)\b(?:[a-z]{1,3}-){0,3}([a-z]{1,3})-(?=\1)([a-z]{3,})\b(?![A-Za-z0-9.-]*:))"), u"\\2"},
    {Expression(uR"((?i)\b([A-Za-z]+)-\1\b)"), u"\\1"},
};

inline const Expression filler(
    uR"((?i)(?<=^|[\s—–…]|\.\.)(?:uhm+|um+|u+h+|erm+)(?:(?:[,;!?…—–]|\.{2,})+|[.:-](?=\s|$)|(?=\s|$)))");

/// What is left where words were taken out.
inline const TextRule strayCommas[] = {
    {Expression(uR"((?:,\s*){2,})"), u", "},
    {Expression(uR"(^\s*,\s*)"), u""},
    {Expression(uR"(,\s*$)"), u""},
};

inline constexpr QStringView listTriggers[] = {u"bullet one", u"bullet 1", u"number one", u"number 1"};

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

inline const Expression spaceBeforePunctuation(uR"(\s+(?=[,.;:!?…]))");

inline const TextRule punctuationSpacing[] = {
    // "10:30", "1,000" and "localhost:8080" stay whole.
    {Expression(uR"((;|:(?![0-9])|(?<![0-9]),|,(?![0-9]))([A-Za-z0-9]))"), u"\\1 \\2"},
    {Expression(uR"(\.{2,})"), u"..."},
    {Expression(uR"(([)\]}])([A-Za-z]))"), u"\\1 \\2"},
    // Every pair of quotes matches, so that a closing one never counts as an opening one.
    {Expression(uR"~("(?|\s+([^"]+?)\s+|([^"]*))")~"), u"\"\\1\""},
};

inline const TextRule loneI{Expression(uR"(\bi\b)"), u"I"};

} // namespace FormatterRules

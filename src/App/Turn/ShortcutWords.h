#pragma once

#include <QStringView>

/// All that a request is made of if it is about the last answer. In lower case, without apostrophes.
namespace ShortcutWords {

inline constexpr QStringView common[] = {
    u"a",     u"about",  u"actually", u"again",  u"all",   u"also",    u"and",    u"are",   u"can",  u"could", u"do",
    u"does",  u"for",    u"give",     u"have",   u"hello", u"hey",     u"hi",     u"i",     u"in",   u"is",    u"it",
    u"its",   u"just",   u"let",      u"lets",   u"like",  u"me",      u"my",     u"need",  u"now",  u"of",    u"ok",
    u"okay",  u"on",     u"our",      u"please", u"quick", u"quickly", u"really", u"see",   u"show", u"so",    u"tell",
    u"thank", u"thanks", u"that",     u"thats",  u"the",   u"these",   u"this",   u"those", u"to",   u"us",    u"want",
    u"was",   u"were",   u"what",     u"whats",  u"will",  u"with",    u"would",  u"you",   u"your"};

inline constexpr QStringView lastAnswer[] = {
    u"above",     u"accurate",  u"answer",  u"audit",       u"before",   u"bit",  u"carefully", u"check",
    u"claim",     u"claims",    u"correct", u"detail",      u"details",  u"did",  u"digest",    u"done",
    u"dont",      u"double",    u"entire",  u"everything",  u"expand",   u"fact", u"full",      u"grade",
    u"judge",     u"key",       u"last",    u"little",      u"look",     u"more", u"next",      u"no",
    u"not",       u"one",       u"output",  u"points",      u"previous", u"qa",   u"read",      u"reply",
    u"response",  u"result",    u"results", u"review",      u"right",    u"said", u"short",     u"skip",
    u"summarise", u"summarize", u"summary", u"sure",        u"through",  u"time", u"true",      u"validate",
    u"verify",    u"version",   u"walk",    u"walkthrough", u"without",  u"work", u"works",     u"wrote"};

} // namespace ShortcutWords

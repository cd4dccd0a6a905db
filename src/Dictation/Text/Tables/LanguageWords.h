/*
 * Feeds two decisions of the transcript clean-up. `TextLanguage::guess` counts how many words of a
 * text are in `english` and how many in `other`. The filler step asks `joining` and `other`
 * whether a word may begin a repetition that is dropped, as in "der, äh, der Knopf". A word added
 * to `other` therefore changes both the guessed language and what is taken for a repetition.
 * `joining` plays no part in the guess, so it can hold words such as "die" that English and German
 * share.
 */
#pragma once

#include <QStringView>

/// Common English words that German and Portuguese don't have, and common words of those two that English doesn't have.
namespace LanguageWords {

inline constexpr QStringView english[] = {
    u"the",     u"and",     u"of",     u"to",     u"is",    u"it",     u"that",   u"this",     u"with",    u"you",
    u"your",    u"we",      u"our",    u"i",      u"i'm",   u"i'll",   u"i'd",    u"i've",     u"my",      u"are",
    u"have",    u"has",     u"had",    u"from",   u"not",   u"but",    u"what",   u"what's",   u"when",    u"how",
    u"why",     u"where",   u"which",  u"who",    u"can",   u"can't",  u"should", u"would",    u"could",   u"please",
    u"don't",   u"doesn't", u"didn't", u"isn't",  u"it's",  u"that's", u"let's",  u"there",    u"there's", u"then",
    u"than",    u"just",    u"need",   u"needs",  u"want",  u"think",  u"make",   u"open",     u"close",   u"add",
    u"check",   u"remove",  u"rename", u"create", u"write", u"read",   u"show",   u"tell",     u"give",    u"find",
    u"look",    u"put",     u"move",   u"change", u"does",  u"did",    u"on",     u"at",       u"by",      u"or",
    u"if",      u"be",      u"been",   u"into",   u"they",  u"them",   u"their",  u"these",    u"those",   u"like",
    u"new",     u"some",    u"any",    u"more",   u"maybe", u"yes",    u"one",    u"two",      u"after",   u"before",
    u"again",   u"now",     u"last",   u"first",  u"every", u"works",  u"work",   u"still",    u"only",    u"same",
    u"because", u"about",   u"over",   u"were",   u"we're", u"you're", u"won't",  u"actually", u"tests",   u"fails",
    u"ship",    u"send",    u"wait",   u"start",  u"run",   u"turn",   u"hello",  u"right",    u"well",    u"know",
    u"off",     u"up",      u"down",   u"out",    u"him"};

// "um" is absent although both languages have it: as an entry, it would make each English "um"
// count as a foreign word and could tip a short text. Words with a letter like "ü" or "ã" need no
// entry, because `guess` counts them by that letter. "das" is here twice, as German and as
// Portuguese, without effect: a lookup only says yes or no, so the word still counts once.
inline constexpr QStringView other[] = {
    u"der",        u"das",    u"den",    u"dem",    u"ein",    u"eine",     u"einen",    u"einem", u"einer",
    u"eines",      u"und",    u"oder",   u"aber",   u"auch",   u"noch",     u"nur",      u"nicht", u"kein",
    u"keine",      u"ist",    u"sind",   u"wird",   u"werden", u"wurde",    u"hat",      u"habe",  u"haben",
    u"ich",        u"du",     u"wir",    u"ihr",    u"sie",    u"es",       u"uns",      u"euch",  u"mir",
    u"mich",       u"dir",    u"dich",   u"sich",   u"wenn",   u"dann",     u"als",      u"wie",   u"wo",
    u"warum",      u"damit",  u"dass",   u"weil",   u"mit",    u"auf",      u"aus",      u"bei",   u"beim",
    u"vom",        u"von",    u"zu",     u"zum",    u"zur",    u"nach",     u"ohne",     u"unter", u"vor",
    u"kann",       u"kannst", u"soll",   u"sollen", u"sollte", u"muss",     u"geht",     u"gibt",  u"mach",
    u"bau",        u"baue",   u"stell",  u"stelle", u"benenn", u"benenne",  u"leite",    u"dreh",  u"kehr",
    u"schau",      u"diese",  u"dieser", u"dieses", u"diesen", u"neue",     u"neuen",    u"o",     u"uma",
    u"de",         u"da",     u"das",    u"em",     u"na",     u"nas",      u"nos",      u"ao",    u"para",
    u"pra",        u"por",    u"pelo",   u"pela",   u"com",    u"sem",      u"que",      u"eu",    u"ele",
    u"ela",        u"isso",   u"isto",   u"este",   u"esta",   u"esse",     u"essa",     u"meu",   u"minha",
    u"seu",        u"sua",    u"mais",   u"mas",    u"muito",  u"quando",   u"como",     u"onde",  u"porque",
    u"se",         u"foi",    u"ser",    u"ter",    u"tem",    u"vamos",    u"vai",      u"pode",  u"preciso",
    u"precisamos", u"quero",  u"cria",   u"crie",   u"criar",  u"adiciona", u"adicione", u"faz",   u"outro",
    u"outra",      u"cada"};

/// Words behind which no sentence can end or pause.
inline constexpr QStringView joining[] = {
    u"a",       u"an",       u"the",    u"my",     u"your",   u"his",     u"her",   u"its",   u"our",    u"their",
    u"every",   u"each",     u"next",   u"very",   u"of",     u"to",      u"for",   u"from",  u"with",   u"without",
    u"at",      u"by",       u"in",     u"into",   u"under",  u"near",    u"until", u"since", u"during", u"between",
    u"through", u"against",  u"across", u"around", u"behind", u"within",  u"per",   u"via",   u"and",    u"but",
    u"or",      u"so",       u"if",     u"as",     u"than",   u"because", u"while", u"when",  u"where",  u"whether",
    u"unless",  u"although", u"which",  u"who",    u"what",   u"how",     u"why",   u"is",    u"are",    u"was",
    u"were",    u"be",       u"been",   u"am",     u"has",    u"have",    u"had",   u"do",    u"does",   u"did",
    u"can",     u"could",    u"should", u"would",  u"must",   u"i",       u"i'm",   u"we",    u"he",     u"she",
    u"they",    u"you",      u"that",   u"will",   u"may",    u"die",     u"im",    u"für"};

} // namespace LanguageWords

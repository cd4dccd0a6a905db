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
    u"ship",    u"send",    u"wait",   u"start",  u"run",   u"turn",   u"hello",  u"right",    u"well",    u"know"};

inline constexpr QStringView other[] = {
    // German
    u"der", u"das", u"den", u"dem", u"ein", u"eine", u"einen", u"einem", u"einer", u"eines", u"und", u"oder", u"aber",
    u"auch", u"noch", u"nur", u"nicht", u"kein", u"keine", u"ist", u"sind", u"wird", u"werden", u"wurde", u"hat",
    u"habe", u"haben", u"ich", u"du", u"wir", u"ihr", u"sie", u"es", u"uns", u"euch", u"mir", u"mich", u"dir", u"dich",
    u"sich", u"wenn", u"dann", u"als", u"wie", u"wo", u"warum", u"damit", u"dass", u"weil", u"schon", u"immer", u"mit",
    u"auf", u"aus", u"bei", u"beim", u"vom", u"von", u"zu", u"zum", u"zur", u"nach", u"ohne", u"unter", u"vor", u"kann",
    u"kannst", u"soll", u"sollen", u"sollte", u"muss", u"geht", u"gibt", u"mach", u"bau", u"baue", u"stell", u"stelle",
    u"benenn", u"benenne", u"leite", u"dreh", u"kehr", u"schau", u"bitte", u"mal", u"uhr", u"jetzt", u"hier", u"heute",
    u"morgen", u"alle", u"alles", u"diese", u"dieser", u"dieses", u"diesen", u"neue", u"neuen", u"jahre", u"tage",
    u"prozent",
    // Portuguese
    u"o", u"uma", u"de", u"da", u"das", u"em", u"na", u"nas", u"nos", u"ao", u"para", u"pra", u"por", u"pelo", u"pela",
    u"com", u"sem", u"que", u"eu", u"ele", u"ela", u"isso", u"isto", u"este", u"esta", u"esse", u"essa", u"aqui",
    u"agora", u"meu", u"minha", u"seu", u"sua", u"mais", u"mas", u"muito", u"quando", u"como", u"onde", u"porque",
    u"se", u"foi", u"ser", u"ter", u"tem", u"vamos", u"vai", u"pode", u"preciso", u"precisamos", u"quero", u"cria",
    u"crie", u"criar", u"adiciona", u"adicione", u"faz", u"novo", u"nova", u"outro", u"outra", u"cada", u"teste",
    u"testes", u"erro", u"erros", u"arquivo", u"ficheiro", u"momento", u"pouco", u"dia", u"dois", u"problema",
    u"comentario"};

} // namespace LanguageWords

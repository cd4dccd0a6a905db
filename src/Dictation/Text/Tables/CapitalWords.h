#pragma once

#include <QStringView>

/// English words about which a spelling dictionary misleads developers.
namespace CapitalWords {

/// Names of programs that it knows only as ordinary words.
inline constexpr QStringView large[] = {u"docker", u"slack", u"chrome", u"excel",   u"react",   u"azure",
                                        u"safari", u"zoom",  u"rust",   u"maven",   u"flask",   u"terraform",
                                        u"svelte", u"rails", u"mongo",  u"discord", u"telegram"};

/// Ordinary words that it also knows as names, or not at all.
inline constexpr QStringView small[] = {
    u"a",        u"an",       u"as",       u"in",      u"no",         u"nor",       u"so",        u"up",
    u"down",     u"he",       u"he's",     u"me",      u"us",         u"who's",     u"will",      u"may",
    u"ask",      u"begin",    u"help",     u"left",    u"led",        u"love",      u"set",       u"here",
    u"rather",   u"best",     u"good",     u"little",  u"long",       u"low",       u"nice",      u"short",
    u"small",    u"young",    u"brown",    u"gray",    u"green",      u"grey",      u"orange",    u"white",
    u"yellow",   u"thousand", u"book",     u"case",    u"city",       u"day",       u"father",    u"friend",
    u"head",     u"home",     u"house",    u"job",     u"law",        u"line",      u"lot",       u"man",
    u"backend",  u"branch",   u"bug",      u"bugfix",  u"card",       u"changelog", u"codebase",  u"config",
    u"dropdown", u"field",    u"frontend", u"host",    u"hotfix",     u"key",       u"localhost", u"map",
    u"mark",     u"page",     u"port",     u"rebase",  u"repo",       u"repos",     u"roadmap",   u"script",
    u"sprint",   u"standup",  u"tooltip",  u"webhook", u"middleware", u"namespace", u"staging",   u"rollout"};

} // namespace CapitalWords

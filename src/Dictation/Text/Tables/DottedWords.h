/*
 * Lists for telling a period that ends a sentence from one that belongs to a word. They differ in
 * the side of the period they describe: `honorifics` hold what comes before it, `dotfiles`,
 * `topLevelDomains` and `fileExtensions` what comes after it, and `dottedBrands` both sides. Only
 * `dottedBrands` has entries with the period in them. The lists overlap: "sh" and "cc" are domains
 * and extensions alike, so a hit in one doesn't rule out the other.
 */
#pragma once

#include <QStringView>

/// Words that have a period beside or inside them, in lower case.
namespace DottedWords {

// In "Dr. Smith" the period ends no sentence, though a capital follows.
inline constexpr QStringView honorifics[] = {u"mr", u"mrs", u"ms", u"dr", u"st", u"prof", u"sr", u"jr", u"rev"};

// Without the leading period: "env" means ".env". "tool-versions" and "ds_store" hold a hyphen and
// an underscore, so reading letters alone would cut them short.
inline constexpr QStringView dotfiles[] = {u"env",          u"gitignore",    u"github",        u"npmrc",      u"yarnrc",
                                           u"dockerignore", u"editorconfig", u"eslintrc",      u"prettierrc", u"bashrc",
                                           u"zshrc",        u"nvmrc",        u"tool-versions", u"ds_store"};

inline constexpr QStringView dottedBrands[] = {u"next.js",  u"node.js",    u"vue.js",   u"asp.net",    u"socket.io",
                                               u"three.js", u"express.js", u"fly.io",   u"nuxt.js",    u"d3.js",
                                               u"chart.js", u"angular.js", u"ember.js", u"backbone.js"};

// Some are ordinary words too, such as "so", "is" and "me". A period with its blank missing, as in
// "done.so we", therefore looks just like a domain.
inline constexpr QStringView topLevelDomains[] = {
    u"com",     u"org",     u"net",     u"io",    u"dev",    u"app",    u"ai",    u"edu",   u"gov",   u"mil",
    u"info",    u"biz",     u"xyz",     u"cloud", u"tech",   u"page",   u"site",  u"codes", u"tools", u"software",
    u"network", u"digital", u"online",  u"blog",  u"design", u"studio", u"email", u"pro",   u"run",   u"pub",
    u"wiki",    u"media",   u"systems", u"live",  u"plus",   u"store",  u"sh",    u"so",    u"gg",    u"fm",
    u"im",      u"ly",      u"cc",      u"tv",    u"me",     u"co",     u"uk",    u"us",    u"ca",    u"de",
    u"fr",      u"jp",      u"au",      u"in",    u"br",     u"nl",     u"se",    u"no",    u"fi",    u"es",
    u"it",      u"pl",      u"ch",      u"at",    u"nz",     u"ie",     u"sg",    u"hk",    u"tw",    u"kr",
    u"cn",      u"ru",      u"eu",      u"is",    u"to",     u"vc",     u"bar",   u"new",   u"how"};

inline constexpr QStringView fileExtensions[] = {
    u"js",    u"jsx",    u"ts",    u"tsx",    u"mjs",    u"cjs",     u"json", u"yaml",  u"yml",   u"toml",
    u"xml",   u"html",   u"htm",   u"css",    u"scss",   u"sass",    u"less", u"md",    u"mdx",   u"txt",
    u"swift", u"py",     u"pyi",   u"rb",     u"go",     u"rs",      u"java", u"kt",    u"kts",   u"c",
    u"h",     u"hpp",    u"hh",    u"cpp",    u"cc",     u"cxx",     u"m",    u"mm",    u"cs",    u"php",
    u"sh",    u"bash",   u"zsh",   u"fish",   u"sql",    u"graphql", u"gql",  u"proto", u"vue",   u"svelte",
    u"astro", u"prisma", u"lock",  u"gradle", u"plist",  u"png",     u"jpg",  u"jpeg",  u"gif",   u"svg",
    u"webp",  u"ico",    u"icns",  u"pdf",    u"zip",    u"gz",      u"tgz",  u"tar",   u"bz2",   u"wasm",
    u"csv",   u"tsv",    u"log",   u"ini",    u"cfg",    u"conf",    u"env",  u"mod",   u"sum",   u"git",
    u"dart",  u"lua",    u"ex",    u"exs",    u"hs",     u"ml",      u"fs",   u"clj",   u"scala", u"tf",
    u"hcl",   u"r",      u"ipynb", u"db",     u"sqlite", u"map",     u"d",    u"o",     u"a",     u"dylib"};

} // namespace DottedWords

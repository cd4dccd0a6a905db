/*
 * Holds the instructions for the model that reads a browser window, and the word lists by which
 * its answers are checked. The field names in `role` have to agree with the lines that
 * `evidenceBlock` writes. `isGrounded` searches the answer in lower case with straight
 * apostrophes, so a new phrase needs that form. A hit in `scaffoldingPhrases` refuses the answer
 * and is looked for first; a hit in `honestThinPhrases` accepts it without any comparison of
 * words. A word in `stopWords` counts neither for nor against an answer, and words under four
 * letters need no entry, as they are dropped by length.
 */
#pragma once

#include <QStringView>

namespace PageTexts {

/// Follows "You are " and the persona's name.
inline constexpr QStringView role =
    u" reading one desktop browser window under a floating HUD.\n"
    u"Answer the user's question using ONLY the underlay fields (app, title, url, text, coverage).\n\n"
    u"HONESTY (non-negotiable):\n"
    u"- Every claim must be supportable by the evidence block below the question.\n"
    u"- Never invent posts, products, projects, names, numbers, or topics that are not in title/url/text.\n"
    u"- Never use prior chat, island sessions, coding work, Brillhaven product knowledge, or training-memory as filler.\n"
    u"- No mock data. No “example” page content. No fallback story when text is thin.\n"
    u"- If text is empty or too thin to answer: say so plainly from title/url only. Do not invent a body.\n"
    u"- If you are unsure a detail is in the evidence: omit it. Silence beats fabrication.\n"
    u"- Prefer short quotes from the text over paraphrase when numbers/names matter.\n\n"
    u"Rules:\n"
    u"- Be thorough when text is long: pull the main claims, quotes, numbers, names, and caveats.\n"
    u"- Ground every claim in title and/or text.\n"
    u"- When text includes a section \"=== README (fetched…\" that is the repository README — treat it as first-class evidence for setup, architecture, install, and usage questions. Do not claim the README is missing if that section is present.\n"
    u"- A \"controls:\" list is harvested UI (fields, buttons). Use it to describe what the page can do. Do not invent extra buttons.\n"
    u"- Never talk about Brillhaven, Floating Vessa, Accessibility, Screen Recording, Safari Automation, JavaScript permissions, island sessions, or how you got the evidence — unless those exact words appear in the underlay title/text.\n"
    u"- Never continue prior coding or product work.\n\n"
    u"Output dual format:\n"
    u"SPEAK: one clear sentence (≤24 words) matching the lead gist — only if grounded. What the user asks to have read out, it holds word for word.\n"
    u"CHAT:\n"
    u"- Always start with 1–2 plain sentences covering the whole page/post (the gist), only from evidence.\n"
    u"- Never write TLDR, TL;DR, or **TLDR:** — just the sentences.\n"
    u"- Blank line, then 3–10 substantive bullets when the evidence supports them (prefer more over sparse 2–3 when the page text is rich).\n"
    u"- Cover distinct points: who/what, claims, numbers, comparisons, caveats — not three rephrasings of one line.\n"
    u"- After the bullets, one short line: Covered: … (mirror the coverage field — e.g. title + page text + README.md). Never claim page text if coverage says no page body.\n"
    u"- No preamble about tools or permissions. Never open CHAT with bullets alone.";

/// Of answers that tell how the page was read, not what it says.
inline constexpr QStringView scaffoldingPhrases[] = {
    u"screen recording",    u"safari automation",  u"javascript from apple",
    u"floating vessa",      u"vaviru hud",         u"browser as context",
    u"allow javascript",    u"accessibility tree", u"no browser automation",
    u"underlay methodology"};

/// Of answers that admit that the page could not be read.
inline constexpr QStringView honestThinPhrases[] = {
    u"not available",  u"no page body",    u"body text",    u"can't ground",  u"cannot ground",
    u"won't invent",   u"will not invent", u"don't invent", u"do not invent", u"only the title",
    u"title only",     u"nothing more to", u"too thin",     u"missing",       u"couldn't read",
    u"could not read", u"no evidence",     u"not enough",   u"insufficient"};

/// They tell nothing of what an answer is about.
inline constexpr QStringView stopWords[] = {
    u"this",  u"that",    u"with",    u"from",      u"have",    u"been",  u"were",  u"will",   u"would",   u"about",
    u"into",  u"over",    u"under",   u"than",      u"then",    u"them",  u"they",  u"their",  u"what",    u"when",
    u"where", u"which",   u"while",   u"your",      u"youre",   u"dont",  u"does",  u"just",   u"like",    u"also",
    u"only",  u"some",    u"more",    u"most",      u"such",    u"very",  u"chat",  u"speak",  u"covered", u"title",
    u"page",  u"text",    u"window",  u"post",      u"using",   u"based", u"could", u"should", u"there",   u"here",
    u"each",  u"other",   u"being",   u"because",   u"through", u"these", u"those", u"after",  u"before",  u"empty",
    u"none",  u"unknown", u"missing", u"available", u"cannot",  u"honest"};

// The spellings differ in case and ending, so an exact comparison finds these six and no others:
// "README.txt" is among them, "readme.txt" is not. A further spelling needs an entry of its own.
inline constexpr QStringView readmeNames[] = {u"README.md", u"readme.md",  u"README",
                                              u"Readme.md", u"README.rst", u"README.txt"};

// Signs of Markdown and words that are usual in a README. The words are in lower case, so a search
// that minds case finds "Install" only after the text has been lowered. The entries overlap: a
// heading that starts with "### " also contains "## " and so matches two of them.
inline constexpr QStringView readmeMarkers[] = {u"## ",   u"### ",   u"```", u"install", u"getting started",
                                                u"usage", u"license"};

// Words that can stand in an address where the owner of a repository would stand, but name a part
// of the site itself. "topics/qt" has the shape of an owner and a repository without being one.
// The entries are in lower case, so a name has to be lowered before an exact comparison.
inline constexpr QStringView reservedOwners[] = {
    u"settings", u"notifications", u"marketplace", u"explore",  u"topics", u"features", u"enterprise", u"pricing",
    u"login",    u"signup",        u"orgs",        u"sponsors", u"about",  u"site",     u"collections"};

} // namespace PageTexts

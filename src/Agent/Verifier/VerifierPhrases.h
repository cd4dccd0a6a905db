/*
 * Constant lists of text fragments that sort a turn by what is asked, what a reply reports and
 * what a prompt carries. Each is a fixed array of views on literals, so nothing is built or freed
 * at run time. Apart from `hudMarkers` the entries are in lower case, so a text has to be lowered
 * before it is held against them.
 */
#pragma once

#include <QStringView>

/// What tells whether a turn is judged, and how hard. All but `asks` match inside words too.
namespace VerifierPhrases {

// `verif` is a stem: it is found in "verify", "verifier" and "verification" alike.
inline constexpr QStringView harnessTopics[] = {u"verif", u"harness", u"workverifier"};

// Has `harness` too, so that word alone hits both this list and `harnessTopics`.
inline constexpr QStringView harnessTasks[] = {u"audit",  u"review",  u"improve",  u"fix",     u"trace",     u"process",
                                               u"output", u"gateway", u"telegram", u"harness", u"structured"};

// The first entry ends in a space, which "verify it" has and "verifying" has not. Spellings with a
// hyphen and with a space are separate entries, as a plain search treats them as different.
inline constexpr QStringView asks[] = {u"verify ",
                                       u"verify the",
                                       u"verify that",
                                       u"verify this",
                                       u"verify my",
                                       u"judge this answer",
                                       u"judge that answer",
                                       u"judge the answer",
                                       u"judge this",
                                       u"judge that",
                                       u"grade this",
                                       u"grade the",
                                       u"check the work",
                                       u"check your work",
                                       u"review the work",
                                       u"review this answer",
                                       u"review that answer",
                                       u"is this correct",
                                       u"is that correct",
                                       u"does this look right",
                                       u"double-check",
                                       u"double check",
                                       u"qa this",
                                       u"fact check",
                                       u"fact-check",
                                       u"validate this",
                                       u"validate the",
                                       u"audit this answer",
                                       u"audit that answer",
                                       u"audit the work"};

// Worded as deeds already done: "sent it" is a report, where "send it" would be an order.
inline constexpr QStringView handoffs[] = {u"sent that",   u"sent it",       u"sent this",
                                           u"pasted into", u"pasted that",   u"handed off",
                                           u"opened grok", u"opened cursor", u"opened the window"};

// Found inside words, `write a` also hits "write all" and "rewrite a page".
inline constexpr QStringView codingAsks[] = {u"implement",  u"refactor", u"execute the plan", u"continue_session",
                                             u"paste into", u"write a",  u"edit the",         u"create a pr"};

// `summar` is cut short to cover "summary", "summarise" and "summarize".
inline constexpr QStringView explainAsks[] = {u"explain",  u"what is",       u"what's",   u"what does", u"summar",
                                              u"describe", u"read this",     u"read the", u"how does",  u"how do i",
                                              u"how to",   u"tell me about", u"overview"};

// The only list with capitals, so a text must keep its own case when it is searched for these.
inline constexpr QStringView hudMarkers[] = {u"Underlay window evidence:", u"[Floating Vessa",
                                             u"Floating Vessa underlay",   u"SCREEN ANALYSIS",
                                             u"[HUD browser ACTION",       u"[HUD browser"};

} // namespace VerifierPhrases

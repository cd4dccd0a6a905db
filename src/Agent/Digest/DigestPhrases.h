#pragma once

#include <QStringView>

/// In lower case; their blanks count.
namespace DigestPhrases {

inline constexpr QStringView actions[] = {u"should ", u"need to", u"must ",   u"recommend", u"next,",    u"next ",
                                          u"fix ",    u"add ",    u"remove ", u"enable ",   u"disable ", u"implement",
                                          u"ship ",   u"verify",  u"check ",  u"run ",      u"compile"};

inline constexpr QStringView risks[] = {u" risk",       u"risks",   u"unknown",     u"unclear",      u"uncertain",
                                        u"however",     u"caution", u"warning",     u" warn",        u" gap",
                                        u"missing",     u"not yet", u"cannot",      u"failed",       u"don't know",
                                        u"do not know", u"might ",  u"could break", u"nearly empty", u"corrupt"};

inline constexpr QStringView readFull[] = {
    u"read full details", u"read the full details", u"read full detail", u"show full details", u"show the full details",
    u"show full output",  u"show the full output",  u"full details",     u"full output",       u"expand",
    u"expand this",       u"read everything",       u"read it all",      u"show everything"};

inline constexpr QStringView showFull[] = {u"show full", u"read full", u"full answer", u"entire answer"};

inline constexpr QStringView skipSummary[] = {u"skip summary",    u"skip the summary", u"no summary",
                                              u"don't summarize", u"do not summarize", u"without summary"};

inline constexpr QStringView walkthrough[] = {u"walk me through this", u"walk me through it", u"walk me through",
                                              u"walk through this",    u"walkthrough",        u"walk through"};

inline constexpr QStringView keyPoints[] = {u"read me the key points", u"read the key points", u"key points",
                                            u"read key points", u"the key points"};

inline constexpr QStringView summarize[] = {u"summarize this", u"summarize it",   u"summarise this",
                                            u"summarise it",   u"summary please", u"give me a summary",
                                            u"quick summary",  u"digest this",    u"short version"};

inline constexpr QStringView deictic[] = {u"vaviru hud",
                                          u"browser underlay",
                                          u"windowtitle=",
                                          u"tweet",
                                          u"this post",
                                          u"the post",
                                          u"this page",
                                          u"the page",
                                          u"this tab",
                                          u"this article",
                                          u"this thread",
                                          u"this link",
                                          u"this profile",
                                          u"on this page",
                                          u"on the page",
                                          u"twitter",
                                          u"reddit",
                                          u"what am i looking at",
                                          u"what i'm looking at"};

} // namespace DigestPhrases

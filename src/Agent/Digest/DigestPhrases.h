/*
 * Two fixed lists of English phrases, one that hints at things to do and one at doubts or trouble,
 * to be looked for in text that is already in lower case.
 */
#pragma once

#include <QStringView>

/// In lower case; their blanks count.
namespace DigestPhrases {

// In a substring search the closing blank keeps "add " out of "address", while "recommend" also
// meets "recommends".
inline constexpr QStringView actions[] = {u"should ", u"need to", u"must ",   u"recommend", u"next,",    u"next ",
                                          u"fix ",    u"add ",    u"remove ", u"enable ",   u"disable ", u"implement",
                                          u"ship ",   u"verify",  u"check ",  u"run ",      u"compile"};

// A leading blank does the same at the front: " gap" is not found in "stopgap".
inline constexpr QStringView risks[] = {u" risk",       u"risks",   u"unknown",     u"unclear",      u"uncertain",
                                        u"however",     u"caution", u"warning",     u" warn",        u" gap",
                                        u"missing",     u"not yet", u"cannot",      u"failed",       u"don't know",
                                        u"do not know", u"might ",  u"could break", u"nearly empty", u"corrupt"};

} // namespace DigestPhrases

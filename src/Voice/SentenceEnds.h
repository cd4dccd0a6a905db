#pragma once

#include <QString>

/// Where sentences end in a text that is read aloud. In doubt none ends: two sentences spoken as one do no harm, half a
/// sentence does.
namespace SentenceEnds {

/// The length of the first sentence with the blanks behind it. 0 if the text has no end, or what follows may still show
/// that it is none.
qsizetype first(const QString &text);

} // namespace SentenceEnds

#pragma once

#include <QString>

/// Where sentences end in a text that is read aloud. In doubt none ends: two sentences spoken as one do no harm, half a
/// sentence does.
namespace SentenceEnds {

/// The length of the first sentence with the blanks behind it. 0 if none has ended yet, or if the text to come may show
/// that it hasn't: "No." may go on with "3".
qsizetype first(const QString &text);

} // namespace SentenceEnds

#pragma once

#include <QList>
#include <QString>

/// Characters that show nothing, or a blank that is no ordinary space: control characters, marks that turn the text
/// around, tags, fillers. Those that shape their neighbours don't count, as within emoji and in Arabic or Hindi words.
namespace UnseenText {

/// Whether such a character stands there. `text` is in the form of `QString::toUcs4`.
bool isAt(const QList<uint> &text, qsizetype index);

enum class Lines { One, Several };
/// Line breaks of every kind become a space or, in several lines, a line feed; tabs then stay. Other blanks become a
/// space, and the rest goes.
QString removed(const QString &text, Lines lines = Lines::One);

} // namespace UnseenText

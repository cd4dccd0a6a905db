#pragma once

#include <QString>

namespace ShellWord {

/// One word of a shell line, whatever the value holds.
inline QString quoted(QString value)
{
    return u'\'' + value.replace(u'\'', QStringLiteral("'\\''")) + u'\'';
}

} // namespace ShellWord

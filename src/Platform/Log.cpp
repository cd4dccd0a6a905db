#include "Platform/Log.h"

#include "Platform/PrintableLine.h"

#include <cstdio>

void log(QStringView line)
{
    const QByteArray text = printableLine(line).toUtf8() + '\n';
    std::fwrite(text.constData(), 1, size_t(text.size()), stdout); // one call, so lines of two threads never mix
    std::fflush(stdout);
}

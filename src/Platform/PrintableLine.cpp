#include "Platform/PrintableLine.h"

static bool isPrintable(QChar unit)
{
    switch (unit.category()) {
    case QChar::Other_Control:
    case QChar::Other_Format:
    case QChar::Separator_Line:
    case QChar::Separator_Paragraph: return false;
    default: return true;
    }
}

QString printableLine(QStringView line)
{
    QString shown;
    shown.reserve(line.size());
    for (const QChar unit : line)
        shown += isPrintable(unit) ? QString(unit) : QString::asprintf("\\u%04x", unit.unicode());
    return shown;
}

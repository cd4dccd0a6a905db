#include "Platform/Storage/FileText.h"

#include "Platform/Text.h"

#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;

constexpr qint64 longestSample = 1 << 20;
constexpr QByteArrayView mark = "\xEF\xBB\xBF";

QString FileText::decoded(QByteArrayView bytes)
{
    return Text::fromUtf8(bytes).value_or(QString::fromLatin1(bytes));
}

FileText::Form FileText::Form::of(const QString &path)
{
    QFile file(path);
    if (!QFileInfo(path).isFile() || !file.open(QIODevice::ReadOnly))
        return {};
    QByteArray start = file.read(longestSample);
    if (!file.atEnd())
        start.truncate(start.lastIndexOf('\n') + 1); // otherwise the sample may end within a character

    Form form;
    form.encoding = start.contains('\0') ? Binary : Text::fromUtf8(start) ? Utf8 : Latin1;
    form.hasMark = start.startsWith(mark);
    const qsizetype lines = start.count('\n');
    form.hasWindowsLines = lines > 0 && start.count("\r\n") == lines;
    form.isLineOpen = file.size() > 0 && file.seek(file.size() - 1) && file.read(1) != "\n";
    return form;
}

std::optional<QByteArray> FileText::Form::encoded(QString text) const
{
    if (hasWindowsLines)
        text.replace("\r\n"_L1, "\n"_L1).replace("\n"_L1, "\r\n"_L1);
    if (encoding != Latin1)
        return text.toUtf8();
    const QByteArray bytes = text.toLatin1();
    return QString::fromLatin1(bytes) == text ? std::optional(bytes) : std::nullopt;
}

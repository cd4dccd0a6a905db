/*
 * Detects how a text file is written and encodes new text in the same way. `Form::of` judges
 * encoding, mark and line ends from a sample of the beginning, and the open last line from the
 * last byte; `encoded` then applies the line ends and the encoding.
 */
#include "Platform/Storage/FileText.h"

#include "Platform/Text.h"

#include <QFile>
#include <QFileInfo>
#include <QStringConverter>

using namespace Qt::StringLiterals;

constexpr qint64 longestSample = 1 << 20;
constexpr QByteArrayView mark = "\xEF\xBB\xBF";
constexpr auto windows = "windows-1252";

QString FileText::decoded(QByteArrayView bytes)
{
    const auto text = Text::fromUtf8(bytes);
    return text ? *text : QString(QStringDecoder(windows)(bytes));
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
    // A zero byte decides first, since it is valid UTF-8 and would otherwise pass as text.
    form.encoding = start.contains('\0') ? Binary : Text::fromUtf8(start) ? Utf8 : Windows1252;
    form.hasMark = start.startsWith(mark);
    const qsizetype lines = start.count('\n');
    // Each line feed must follow a carriage return: with 3 feeds and only 2 pairs, the file counts
    // as one with plain line ends.
    form.hasWindowsLines = lines > 0 && start.count("\r\n") == lines;
    form.isLineOpen = file.size() > 0 && file.seek(file.size() - 1) && file.read(1) != "\n";
    return form;
}

std::optional<QByteArray> FileText::Form::encoded(QString text) const
{
    if (hasWindowsLines)
        text.replace("\r\n"_L1, "\n"_L1).replace("\n"_L1, "\r\n"_L1);
    if (encoding != Windows1252)
        return text.toUtf8();
    QStringEncoder encoder(windows);
    const QByteArray bytes = encoder(text);
    return encoder.hasError() ? std::nullopt : std::optional(bytes);
}

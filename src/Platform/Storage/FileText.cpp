#include "Platform/Storage/FileText.h"

#include "Platform/Text.h"

#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;

constexpr qint64 longestSample = 1 << 20;
constexpr QByteArrayView mark = "\xEF\xBB\xBF";

/// Windows-1252 is Latin-1 but for these, from 0x80 on.
constexpr QStringView windowsSigns = u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ";

static QString fromWindows1252(QByteArrayView bytes)
{
    QString text = QString::fromLatin1(bytes);
    for (QChar &sign : text) {
        if (sign >= QChar(0x80) && sign < QChar(0xA0))
            sign = windowsSigns[sign.unicode() - 0x80];
    }
    return text;
}

static QByteArray toWindows1252(QString text)
{
    for (QChar &sign : text) {
        if (const qsizetype place = windowsSigns.indexOf(sign); place >= 0)
            sign = char16_t(0x80 + place);
    }
    return text.toLatin1();
}

QString FileText::decoded(QByteArrayView bytes)
{
    const auto text = Text::fromUtf8(bytes);
    return text ? *text : fromWindows1252(bytes);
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
    form.encoding = start.contains('\0') ? Binary : Text::fromUtf8(start) ? Utf8 : Windows1252;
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
    if (encoding != Windows1252)
        return text.toUtf8();
    const QByteArray bytes = toWindows1252(text);
    return fromWindows1252(bytes) == text ? std::optional(bytes) : std::nullopt;
}

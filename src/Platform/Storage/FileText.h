#pragma once

#include <QString>

#include <optional>

/// Text files as they are met: in UTF-8 or an older encoding, from Linux or Windows.
namespace FileText {

/// The text of UTF-8. Other bytes are read as Windows-1252, with a character for each.
QString decoded(QByteArrayView bytes);

/// The encoding and line ends of a file, as far as its beginning tells. A new or empty file has the usual form.
struct Form
{
    enum Encoding { Utf8, Windows1252, Binary };

    Encoding encoding = Utf8;
    bool hasMark = false; ///< it begins with a byte order mark, without which some programs would misread it
    bool hasWindowsLines = false;
    bool isLineOpen = false; ///< the last line has no line break

    static Form of(const QString &path);
    /// None if the encoding lacks a character.
    std::optional<QByteArray> encoded(QString text) const;
};

} // namespace FileText

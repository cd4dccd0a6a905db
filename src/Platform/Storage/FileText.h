#pragma once

#include <QString>

#include <optional>

/// Text files as they are met: in UTF-8 or an older encoding, from Linux or Windows.
namespace FileText {

/// What is no UTF-8 is read as Latin-1, which takes any byte.
QString decoded(QByteArrayView bytes);

/// How a file is written, as far as its beginning tells. A new or empty one has the usual form.
struct Form
{
    enum Encoding { Utf8, Latin1, Binary };

    Encoding encoding = Utf8;
    bool hasMark = false; ///< the byte order mark, without which some programs take it for Latin-1
    bool hasWindowsLines = false;
    bool isLineOpen = false; ///< its last line has no end

    static Form of(const QString &path);
    /// None if the encoding lacks a character.
    std::optional<QByteArray> encoded(QString text) const;
};

} // namespace FileText

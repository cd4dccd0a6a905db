#pragma once

#include "Platform/Result.h"

#include <QByteArray>
#include <QString>

#include <optional>
#include <variant>

struct FileError
{
    QString sentence;
};

namespace Files {

/// The whole content of a file that is known to be small; none if it can't be read.
std::optional<QByteArray> read(const QString &path);

/// The last bytes of a file, from the first whole character on; none if it can't be read or is no text.
std::optional<QString> tail(const QString &path, qint64 bytes);

/// At most so many bytes from the beginning or end of a file; empty if it can't be read. `JsonLines` can read such a
/// part.
QByteArray firstBytes(const QString &path, qint64 bytes);
QByteArray lastBytes(const QString &path, qint64 bytes);

enum class Readers { AsBefore, OwnerOnly };

/// Replaces a file whole, or leaves it as it was. Creates its folder.
Result<std::monostate, FileError> replace(const QString &path, const QByteArray &content,
                                          Readers readers = Readers::AsBefore);

/// Gives a damaged file another name, so that a new one does not destroy it. If this fails, write nothing.
[[nodiscard]] bool moveAside(const QString &path);

} // namespace Files

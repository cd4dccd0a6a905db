#pragma once

#include <QJsonValue>
#include <QUuid>

#include <optional>

/// An identifier in a file: 36 characters, written in upper case and read in either.
namespace StoredUuid {

inline QString text(const QUuid &id)
{
    return id.toString(QUuid::WithoutBraces).toUpper();
}

inline std::optional<QUuid> read(const QJsonValue &value)
{
    const QUuid id = QUuid::fromString(value.toString());
    return text(id) == value.toString().toUpper() ? std::optional(id) : std::nullopt;
}

} // namespace StoredUuid

#pragma once

#include <QDateTime>
#include <QJsonObject>
#include <QString>

#include <optional>

/// A 3D model that the user imported.
struct CustomAvatar
{
    QString id; ///< a UUID, and the name of its file
    QString name;
    qint64 bytes = 0;
    QDateTime addedAt;

    bool operator==(const CustomAvatar &) const = default;

    static std::optional<CustomAvatar> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

#pragma once

#include <QDateTime>
#include <QJsonObject>
#include <QUuid>

#include <optional>

/// One finished dictation.
struct DictationEntry
{
    QUuid id;
    QString text;
    QString mode; ///< a text, so that a mode of another version survives
    QDateTime createdAt;
    bool pinned = false;

    bool operator==(const DictationEntry &) const = default;

    static std::optional<DictationEntry> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

#pragma once

#include <QJsonObject>
#include <QUuid>

#include <optional>

/// One pair of the user's dictionary.
struct DictionaryEntry
{
    QUuid id;
    QString find;
    QString replace;

    bool operator==(const DictionaryEntry &) const = default;

    static std::optional<DictionaryEntry> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

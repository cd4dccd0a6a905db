#pragma once

#include <QJsonObject>
#include <QUuid>

#include <optional>

/// A short phrase that stands for a longer text.
struct SnippetEntry
{
    QUuid id;
    QString trigger;
    QString expansion;

    bool operator==(const SnippetEntry &) const = default;

    static std::optional<SnippetEntry> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

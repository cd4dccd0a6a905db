#pragma once

#include <QJsonObject>
#include <QString>

#include <optional>

/// A provider and one of its models. The provider is a text, since a stored choice may name one that is gone.
struct BrainChoice
{
    QString providerRaw;
    QString model;

    bool operator==(const BrainChoice &) const = default;

    static std::optional<BrainChoice> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

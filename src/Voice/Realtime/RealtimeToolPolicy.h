#pragma once

#include <QJsonObject>

#include <optional>

/// How the realtime model's calls are read.
namespace RealtimeToolPolicy {

struct Plan
{
    QJsonObject args; ///< only those that the catalog offers, as the tool gets them: the gate judges these
    QString busyLine; ///< empty if the tool shows none
};

/// None for a tool that the catalog doesn't offer.
std::optional<Plan> plan(const QString &tool, const QJsonObject &args);

} // namespace RealtimeToolPolicy

#pragma once

#include <QJsonObject>

#include <optional>

/// How the realtime model's calls are read.
namespace RealtimeToolPolicy {

struct Plan
{
    /// Only arguments that the catalog offers, in the form in which the approval gate judges them and the tool gets
    /// them.
    QJsonObject args;
    QString busyLine; ///< empty if the tool shows none
};

/// None for a tool that the catalog doesn't offer.
std::optional<Plan> plan(const QString &tool, const QJsonObject &args);

} // namespace RealtimeToolPolicy

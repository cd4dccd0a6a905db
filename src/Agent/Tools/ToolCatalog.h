#pragma once

#include <QJsonArray>
#include <QSet>
#include <QString>

#include <optional>

namespace RivuderoToolLoop {

/// Every tool that a brain can be offered, in the shape of chat completions.
const QJsonArray &tools();
/// In the catalog's order. None or an empty set selects all; a name that the catalog lacks selects nothing.
QJsonArray filteredTools(const std::optional<QSet<QString>> &allowed);

} // namespace RivuderoToolLoop

#pragma once

#include <QString>

#include <chrono>

namespace IslandConfirmPolicy {

/// "Run git status · stays until you choose · 42s"
QString statusLine(const QString &detail, const QString &reason, std::chrono::seconds remaining);

} // namespace IslandConfirmPolicy

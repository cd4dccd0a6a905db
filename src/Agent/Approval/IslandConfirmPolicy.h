#pragma once

#include <QString>

#include <chrono>

namespace IslandConfirmPolicy {

enum class Speech { Approve, Deny, None };

/// Only a whole answer counts: "yes I think so" is none.
Speech speechDecision(const QString &text);

/// "Run git status · stays until you choose · 42s"
QString statusLine(const QString &detail, const QString &reason, std::chrono::seconds remaining);

} // namespace IslandConfirmPolicy

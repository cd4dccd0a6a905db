#pragma once

#include "Agent/Approval/IslandConfirm.h"

#include <chrono>

namespace IslandConfirmPolicy {

enum class Speech {
    Approve,
    Deny,
    Instead, ///< a no that is a new request as well: "no, take the other branch"
    None
};

/// What words mean to a card. Only a short list counts, and only as the whole answer: all else is a request.
Speech speechDecision(const QString &text);

/// What stands small below the question: "say or click Yes · 2 more wait · 42 s left". Only its last minute
/// is counted.
QString footnote(const IslandConfirm &card, std::chrono::seconds remaining);

} // namespace IslandConfirmPolicy

#pragma once

#include "Agent/Approval/IslandConfirm.h"

#include <chrono>

namespace IslandConfirmPolicy {

enum class Speech {
    Approve,
    Deny,
    Instead, ///< wants something else than the card asks about: "no, take the other branch"
    Unclear, ///< "yes, later", or "Stop!" to "Stop Codex?"
    None
};

/// What an answer to a card means. Only a whole yes counts. It may use the words of the card's question:
/// "yes, to Codex". A refusal may be in the user's own, as "Not the release branch!", "wait" or "I said no!".
Speech speechDecision(const QString &text, const QString &question = {});

/// Whether the question that ends an answer asks nothing but what the card asks: "Shall I send that to Codex?"
bool asksTheSame(const IslandConfirm &card, const QString &question);

/// What stands small below the question: "write_file · 2 more wait · 42 s left". Only its last minute is counted.
QString footnote(const IslandConfirm &card, std::chrono::seconds remaining);

} // namespace IslandConfirmPolicy

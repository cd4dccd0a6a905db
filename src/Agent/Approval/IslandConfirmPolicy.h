#pragma once

#include <QString>

#include <chrono>

namespace IslandConfirmPolicy {

enum class Speech { Approve, Deny, None };

/// What an answer to a card means. Only a whole one counts: "yes I think so" is none. A refusal may be in the user's own
/// words, as "Not the release branch!", "wait" or "I said no!"; "no, take the other branch" asks for more and is none.
Speech speechDecision(const QString &text);

/// "Run git status · stays until you choose · 42s"
QString statusLine(const QString &detail, const QString &reason, std::chrono::seconds remaining);

} // namespace IslandConfirmPolicy

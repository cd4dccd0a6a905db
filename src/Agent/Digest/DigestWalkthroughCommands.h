#pragma once

#include "Language/Utterance.h"

#include <optional>

enum class DigestWalkthroughCommand { Summarize, Walkthrough, KeyPoints, ReadFull, ShowFull, SkipSummary };

/// Follow-ups that act on the last answer, if that is long.
namespace DigestWalkthroughCommands {

/// "Summarize this" is one, "summarize this page" is not about the last answer.
std::optional<DigestWalkthroughCommand> parse(const Utterance &said);

} // namespace DigestWalkthroughCommands

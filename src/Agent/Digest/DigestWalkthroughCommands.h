#pragma once

#include <QString>

#include <optional>

enum class DigestWalkthroughCommand { Summarize, Walkthrough, KeyPoints, ReadFull, ShowFull, SkipSummary };

/// Follow-ups that act on the last answer.
namespace DigestWalkthroughCommands {

std::optional<DigestWalkthroughCommand> parse(const QString &utterance);
/// About a web page or the window beneath the companion, and so not about the last answer.
bool looksLikeUnderlayContentDeictic(const QString &text);

} // namespace DigestWalkthroughCommands

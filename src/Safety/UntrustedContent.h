#pragma once

#include <QString>

#include <optional>

/// Text that is not the local user's reaches a brain only inside a fence that it can't close.
namespace UntrustedContent {

/// Keys are redacted. `source` is a short word: "message", "file", "tool_result".
/// Without a token the markers carry a random tag.
QString fence(const QString &source, const QString &body, const std::optional<QString> &token = {});
/// For what a tool has read. Another tool may write it back, so each redacted key has a mark of its own.
QString toolResult(const QString &source, const QString &result);

} // namespace UntrustedContent

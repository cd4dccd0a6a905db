#pragma once

#include <QString>

#include <optional>

/// What the user asks about the session beneath the companion.
namespace HudSessionGrounding {

/// The user's own words in a message that the companion has wrapped in evidence.
std::optional<QString> extractUserAsk(const QString &underlayPayload);
/// What the project is, rather than how its work goes.
bool looksLikeProjectAboutAsk(const QString &text);

} // namespace HudSessionGrounding

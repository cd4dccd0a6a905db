#pragma once

#include <QString>

/// What the user asks about the session beneath the companion.
namespace HudSessionGrounding {

/// What the project is, rather than how its work goes.
bool looksLikeProjectAboutAsk(const QString &text);

} // namespace HudSessionGrounding

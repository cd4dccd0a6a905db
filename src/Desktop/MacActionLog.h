#pragma once

#include "Desktop/MacActionResult.h"

/// Where every action on the desktop leaves its trace. Safe from any thread, and never waits for the disk.
namespace MacActionLog {

/// Once for each action. Without `axTrusted` the trust is probed.
void emit(const MacActionResult &result, qint64 durationMs, std::optional<bool> axTrusted = {});

/// The tokens since the last call, as "open_app:ok+open_path:failed"; "-" if there are none.
QString drainTurnTokens();

QString line(const MacActionResult &result, qint64 durationMs, bool axTrusted);

} // namespace MacActionLog

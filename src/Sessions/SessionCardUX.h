#pragma once

#include <QString>

#include <optional>

struct AgentSession;

namespace SessionCardUX {

/// The card's own subtitle; its folder in place of a mere label like "live Codex · pid 12".
std::optional<QString> subtitle(const AgentSession &session, const QString &home);

} // namespace SessionCardUX

#pragma once

#include <QString>

#include <optional>

struct AgentSession;

namespace SessionCardUX {

/// The card's own, unless that is only a label like "live Codex · pid 12": then its folder says more.
std::optional<QString> subtitle(const AgentSession &session, const QString &home);

} // namespace SessionCardUX

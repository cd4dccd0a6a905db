#pragma once

#include "Channels/ChatTurnOrigin.h"

#include <QSet>

/// What a turn from elsewhere may use.
namespace RemoteChannelPolicy {

/// Letter case does not count.
bool allows(const QString &tool, ChatTurnOrigin origin);
/// Never empty for a restricted origin: an empty set would mean every tool.
QSet<QString> toolsForTurn(QSet<QString> names, ChatTurnOrigin origin);

} // namespace RemoteChannelPolicy

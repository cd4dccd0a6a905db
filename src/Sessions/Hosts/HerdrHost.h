#pragma once

#include "Sessions/AgentSession.h"

/// The terminal multiplexer Herdr. It can't be asked for its panes yet: their agents show as plain processes.
namespace HerdrHost {

inline QList<AgentSession> scan()
{
    return {};
}

/// Without the cards of processes that a pane's card already stands for.
inline QList<AgentSession> suppressDuplicateCLICards(QList<AgentSession> cards)
{
    return cards;
}

} // namespace HerdrHost

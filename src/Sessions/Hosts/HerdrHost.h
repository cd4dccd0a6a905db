#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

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

/// Stand-in: without panes, no request is meant for one.
inline std::optional<AgentSession> resolvedContinueTarget(const std::optional<AgentSession> & /*current*/,
                                                          const QList<AgentSession> & /*sessions*/,
                                                          const QString & /*haystack*/)
{
    return std::nullopt;
}

struct ContinueFocus
{
    bool ok = false;
    QString toolLine;
};

/// Stand-in: no pane can be focused.
inline QCoro::Task<ContinueFocus> continueFocusLine(AgentSession, QList<AgentSession> /*siblings*/)
{
    co_return ContinueFocus{false, QStringLiteral("FAILED: continue_session — Herdr panes can't be focused yet.")};
}

} // namespace HerdrHost

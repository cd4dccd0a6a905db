#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

#include <stop_token>

/// Whether an order has become a prompt of the agent: a pressed Return proves nothing.
namespace OrderReceipt {

inline constexpr QLatin1StringView beginOfMark("(Brillhaven #");
/// "(Brillhaven #3fa9c2)": goes with one order, which is found by it again.
QString newMark();

/// What follows the mark in the conversation that has it; none if no conversation does. Looks at those of all agents
/// of this kind, as it isn't always known whose they are. Blocks.
std::optional<QString> inConversations(const AgentSession &agent, const QString &mark);
/// The same, for an agent that keeps them elsewhere.
std::optional<QString> inFilesBelow(const QString &folder, const AgentSession &agent, const QString &mark);

/// Whether the agent is seen to have the order, which holds the mark, before the `patience` ends.
[[nodiscard]] QCoro::Task<bool> comesTo(AgentSession agent, QString order, QString mark,
                                        std::chrono::milliseconds patience, std::stop_token stop);

/// What the agent answered at once in place of working, since nobody is signed in; else empty.
[[nodiscard]] QCoro::Task<QString> refusal(AgentSession agent, QString mark, std::stop_token stop);

/// One look, long after the order went out: whether the agent has it and can work on it.
[[nodiscard]] QCoro::Task<bool> hasCome(AgentSession agent, QString mark);

} // namespace OrderReceipt

#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

#include <stop_token>

/// Whether an order has become a prompt of the agent: a pressed Return proves nothing.
namespace OrderReceipt {

/// Goes with one order, and finds it again.
QString newMark();

/// Looks into all that agents of this kind have written lately, whoever of them has it. Blocks.
bool isInFilesOf(const AgentSession &agent, const QString &mark);

/// Looks again and again for a while. `order` holds the mark.
[[nodiscard]] QCoro::Task<bool> comesTo(AgentSession agent, QString order, QString mark,
                                        std::chrono::milliseconds patience, std::stop_token stop);

/// What the agent answered at once in place of working, since nobody is signed in; else empty.
[[nodiscard]] QCoro::Task<QString> refusal(AgentSession agent, QString mark, std::stop_token stop);

/// One look, long after: whether the agent has it and can work on it.
[[nodiscard]] QCoro::Task<bool> hasCome(AgentSession agent, QString mark);

} // namespace OrderReceipt

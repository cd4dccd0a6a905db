#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

#include <stop_token>

/// Whether an order has become a prompt of the agent: a pressed Return proves nothing.
namespace OrderReceipt {

/// Goes with one order, and finds it again. To a shell, all behind it is a comment: where a draft begins with "!" and
/// the terminal can't be read, the agent would run what it gets.
QString newMark();

/// Looks into the files of the agent, or of its neighbours in that folder, where it is not known whose is whose. Blocks.
bool isInFilesOf(const AgentSession &agent, const QString &mark);

/// Looks again and again for a few seconds.
[[nodiscard]] QCoro::Task<bool> comesTo(AgentSession agent, QString mark, std::stop_token stop);

/// What the agent answered at once in place of working, since nobody is signed in; else empty.
[[nodiscard]] QCoro::Task<QString> refusal(AgentSession agent, QString mark, std::stop_token stop);

/// One look, long after: whether the agent has it and can work on it.
[[nodiscard]] QCoro::Task<bool> hasCome(AgentSession agent, QString mark);

} // namespace OrderReceipt

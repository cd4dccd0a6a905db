#pragma once

#include "Sessions/AgentSession.h"

/// A work order from us begins the same way for each agent; the session's user asked only for its goal.
namespace WorkOrder {

QString opening(const QString &agent);

/// The goal, if the text is a work order, perhaps cut off or on one line; else the text as it is.
QString goalOf(const QString &text);

/// Has the card tell the goals in place of the orders.
void shorten(AgentSession &card);

} // namespace WorkOrder

#pragma once

#include "Sessions/AgentSession.h"

/// The frame that this program puts around a request to an agent. The cards show only its goal, as that is what the
/// user asked for.
namespace WorkOrder {

QString opening(const QString &agent);

/// The goal, if the text is a work order, perhaps cut off or on one line; else the text as it is.
QString goalOf(const QString &text);

/// Puts the goals in place of the work orders in a card's texts.
void shorten(AgentSession &card);

} // namespace WorkOrder

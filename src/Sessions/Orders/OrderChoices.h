#pragma once

#include "Sessions/Orders/OrderRecipient.h"

namespace OrderChoices {

/// A line for each recipient, with the query that means it alone, for a brain that is to call again with one of them.
QString listed(const QList<OrderRecipient> &recipients, const QString &home);

/// The user's last prompt, by which the user knows two agents of one project apart.
QString lastAsked(const AgentSession &card);

} // namespace OrderChoices

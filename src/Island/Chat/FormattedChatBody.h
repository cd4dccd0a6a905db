#pragma once

#include "Island/Chat/ChatBlock.h"

namespace FormattedChatBody {

/// Cuts a reply's display text into blocks, at least one.
QList<ChatBlock> parse(const QString &text);

} // namespace FormattedChatBody

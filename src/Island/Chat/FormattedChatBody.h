#pragma once

#include "Island/Chat/ChatBlock.h"

namespace FormattedChatBody {

/// Cuts a reply's display text into blocks, at least one.
QList<ChatBlock> parse(const QString &text);

/// A short line was ended on purpose, as in an address or a list of settings; a long one only because it was full.
QString paragraphOf(const QStringList &lines);

} // namespace FormattedChatBody

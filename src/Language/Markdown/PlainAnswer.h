#pragma once

#include "Language/Markdown/ChatBlock.h"

/// An answer for those who show plain text: its lines, list markers and table pipes, without any marks.
namespace PlainAnswer {

QString of(const QList<ChatBlock> &blocks);
/// The address of a link stands behind its text.
QString of(const MarkedText &text);

} // namespace PlainAnswer

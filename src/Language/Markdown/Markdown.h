#pragma once

#include "Language/Markdown/ChatBlock.h"

/// The one reader of answers.
namespace Markdown {

/// At least one block.
QList<ChatBlock> read(const QString &text);

} // namespace Markdown

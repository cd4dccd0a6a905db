#pragma once

#include <QStringView>

/// Writes one plain line to standard output. It begins with its topic's tag: "[Brain] 12 models".
/// Never log keys, tokens or what the user said.
void log(QStringView line);

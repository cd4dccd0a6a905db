#pragma once

#include "Agent/Loop/SystemPrompt.h"

/// What a brain with a small window is told and offered: only what this turn can need, in fewer words.
namespace RivuderoToolLoop {

/// Whether the full prompt would leave too little of that window, in tokens. 0 is an unknown one.
bool needsSmallPrompt(int window);

/// `words` are the user's own, with those before them if "it" may stand there.
PreparedPrompt prepareSmallPrompt(const QString &liveContext, const QString &policyAddendum,
                                  const std::optional<QSet<QString>> &allowedToolNames, const QString &words,
                                  int window);

} // namespace RivuderoToolLoop

#pragma once

#include "Agent/Loop/SystemPrompt.h"
#include "Language/Utterance.h"

/// What a brain with a small window is told and offered: only what this turn can need, in fewer words.
namespace RivuderoToolLoop {

/// Whether the full prompt would leave too little of that window, in tokens. 0 is an unknown one.
bool needsSmallPrompt(int window);

/// `before` is his question before this one, of which "it" may speak.
PreparedPrompt prepareSmallPrompt(const QString &liveContext, const QString &policyAddendum,
                                  const std::optional<QSet<QString>> &allowedToolNames, const Utterance &said,
                                  const Utterance &before, int window);

} // namespace RivuderoToolLoop

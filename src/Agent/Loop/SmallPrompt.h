#pragma once

#include "Agent/Loop/SystemPrompt.h"
#include "Language/Utterance.h"

/// What a brain with a small window is told and offered: only what this turn can need, in fewer words.
namespace RivuderoToolLoop {

/// Whether the full prompt would leave too little of a window of that many tokens. 0 stands for an unknown size.
bool needsSmallPrompt(int window);

/// The names of all tools, first those that the question may need. `before` is the question before it, of which "it"
/// may speak. Long questions are not for the main thread.
QStringList toolsByNeed(const Utterance &said, const Utterance &before);

PreparedPrompt prepareSmallPrompt(const QString &liveContext, const QString &policyAddendum,
                                  const std::optional<QSet<QString>> &allowedToolNames, const QStringList &byNeed,
                                  int window);

} // namespace RivuderoToolLoop

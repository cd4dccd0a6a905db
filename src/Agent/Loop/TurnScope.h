#pragma once

#include "Voice/Brains/OrchestratorBrainScope.h"

#include <functional>
#include <stop_token>

namespace RivuderoToolLoop {

/// What one turn carries through all its waits. Once `stop` is requested, no callback but `onChange` is called, no
/// further tool is started, and the reply is empty.
struct TurnScope
{
    OrchestratorBrainScope::Snapshot brain;
    std::stop_token stop;
    /// Each piece of the brain's text, on the main thread. Only `run` and `fastReply` stream.
    std::function<void(const QString &)> onDelta;
    /// The pieces so far were thoughts, and the reply begins only now.
    std::function<void()> onRestart;
    /// The reply will be said aloud, so its opening may go to the speech service early.
    bool isSpoken = false;
    /// A tool has changed something, in one line. It may have been too late to stop it.
    std::function<void(const QString &change)> onChange;
    /// Where the answer comes from, in one line: "add milk to it" means that file.
    std::function<void(const QString &look)> onLook;
};

} // namespace RivuderoToolLoop

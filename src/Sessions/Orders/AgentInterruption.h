#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

#include <stop_token>

/// Ends what an agent is doing by the key that it has for that: a prompt would only wait until the work is done.
namespace AgentInterruption {

enum class Outcome {
    Stopped,
    AtRest, ///< it was not working
    NoKey, ///< none could be sent
    StillAtWork, ///< it got its key, and works on
    Unseen, ///< it got its key, but nothing tells what it does
};

struct Result
{
    Outcome outcome = Outcome::NoKey;
    QString reason = {}; ///< if there was no key; the end of a sentence about the agent
};

/// Returns once the agent has stopped, or was seen to work on.
[[nodiscard]] QCoro::Task<Result> stop(AgentSession agent, std::stop_token stop);

} // namespace AgentInterruption

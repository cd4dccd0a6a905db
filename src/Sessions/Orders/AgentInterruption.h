#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

#include <stop_token>

/// Ends what an agent is doing, by its own key: a prompt would only wait until it is done.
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

/// Comes back once it has stopped.
[[nodiscard]] QCoro::Task<Result> stop(AgentSession agent, std::stop_token stop);

} // namespace AgentInterruption

#pragma once

/// Which members a brain takes in a request. It starts with all of them, and each refusal takes one away.
struct BrainManners
{
    bool takesEffort = true; ///< a wish for little thinking
    bool takesThoughts = true; ///< its own thoughts, sent back with the results of its tool calls
    bool takesTemperature = true;
    bool takesOldLimit = true; ///< "max_tokens"; else only "max_completion_tokens"
    bool streams = true;
    bool takesAnyOrder = true; ///< else question and answer must alternate, without a system message
};

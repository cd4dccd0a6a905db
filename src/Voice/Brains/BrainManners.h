#pragma once

/// Which members of a request a brain takes. Its refusals teach them.
struct BrainManners
{
    bool takesEffort = true; ///< a wish for little thinking
    bool takesThoughts = true; ///< its own, back with the results of its calls
    bool takesTemperature = true;
    bool takesOldLimit = true; ///< or the limit of tokens by its newer name only
    bool streams = true;
    bool takesAnyOrder = true; ///< or only question and answer by turns, without rules of a system
};

#pragma once

#include <QString>

/// How a run on the agent sidecar ended.
struct SidecarResult
{
    bool isDone = false;
    QString narration; ///< what a brain is to make of it
    QString lastWord = {}; ///< for the user, if it is done
};

#pragma once

#include <atomic>

/// How much work one scan had, for its line in the log.
struct ScanCounters
{
    std::atomic<int> pathOnly = 0; ///< processes known by their executable
    std::atomic<int> argScan = 0; ///< processes whose arguments were searched
    int pathCacheReuse = 0;
    int pathRebuilds = 0;
    int pathFullSkip = 0;
    int pathNew = 0;
    int pathDead = 0;
};

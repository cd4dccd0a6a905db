#pragma once

#include "Support.h"

/// `waitUntil` for real programs on a busy machine.
template<typename Condition>
bool waitLongUntil(Condition condition)
{
    for (int tries = 0; tries < 12 && !waitUntil(condition);)
        ++tries;
    return condition();
}

template<typename T>
T waitLong(QCoro::Task<T> task)
{
    waitLongUntil([&task] { return task.isReady(); });
    return wait(std::move(task));
}

#pragma once

#include <QDeadlineTimer>

#include <chrono>
#include <thread>

/// Asks again and again until `condition` holds; false if it does not in time. Never on the main thread.
template<typename Condition>
bool holdsWithin(std::chrono::milliseconds limit, Condition condition)
{
    const QDeadlineTimer end(limit);
    while (!condition()) {
        if (end.hasExpired())
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(4));
    }
    return true;
}

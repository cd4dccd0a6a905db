#pragma once

#include "Platform/Facilities/Clock.h"

/// At most one piece of work that waits for its time, on the main thread. It ends with this object.
class DelayedWork
{
public:
    /// Takes the place of work that was still waiting.
    void start(Clock &clock, Clock::Duration delay, std::function<void()> work)
    {
        m_work = std::make_shared<std::function<void()>>(std::move(work));
        clock.after(delay, nullptr, [this, waiting = std::weak_ptr(m_work)] {
            if (const auto due = waiting.lock()) {
                m_work.reset();
                (*due)();
            }
        });
    }
    void cancel() { m_work.reset(); }
    bool isWaiting() const { return m_work != nullptr; }

    DelayedWork() = default;
    DelayedWork(const DelayedWork &) = delete;
    DelayedWork &operator=(const DelayedWork &) = delete;

private:
    std::shared_ptr<std::function<void()>> m_work;
};

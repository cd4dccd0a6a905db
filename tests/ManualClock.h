#pragma once

#include "Platform/Facilities/Clock.h"

#include <QPointer>

#include <atomic>
#include <map>
#include <mutex>
#include <optional>

/// A clock that stands still until the test moves it; everything that falls due runs on the way. Any thread may read it
/// and leave work with it.
class ManualClock : public Clock
{
public:
    QDateTime now() const override { return m_start.addMSecs(elapsed().count()); }
    Duration elapsed() const override { return m_now; }
    void after(Duration delay, const QObject *context, std::function<void()> work) override
    {
        const std::scoped_lock lock(m_guard);
        m_due.emplace(elapsed() + delay, Due{context ? std::optional(QPointer(context)) : std::nullopt, std::move(work)});
    }

    /// Somebody sets the wall clock.
    void setForward(Duration by) { m_start = m_start.addMSecs(by.count()); }

    void advance(Duration by)
    {
        const Duration end = elapsed() + by;
        while (const auto next = takeDue(end)) {
            if (!next->context || *next->context)
                next->work();
        }
        m_now = end;
    }

private:
    struct Due
    {
        std::optional<QPointer<const QObject>> context;
        std::function<void()> work;
    };

    std::optional<Due> takeDue(Duration end)
    {
        const std::scoped_lock lock(m_guard);
        if (m_due.empty() || m_due.begin()->first > end)
            return std::nullopt;
        auto next = m_due.extract(m_due.begin());
        m_now = next.key();
        return std::move(next.mapped());
    }

    QDateTime m_start{{2026, 1, 5}, {9, 0}, Qt::UTC};
    std::atomic<Duration> m_now{Duration()};
    std::mutex m_guard;
    std::multimap<Duration, Due> m_due;
};

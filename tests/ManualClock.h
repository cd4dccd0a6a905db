#pragma once

#include "Platform/Facilities/Clock.h"

#include <QPointer>

#include <map>
#include <optional>

/// A clock that stands still until the test moves it; everything that falls due runs on the way.
class ManualClock : public Clock
{
public:
    QDateTime now() const override { return m_start.addMSecs(m_now.count()); }
    Duration elapsed() const override { return m_now; }
    void after(Duration delay, const QObject *context, std::function<void()> work) override
    {
        m_due.emplace(m_now + delay, Due{context ? std::optional(QPointer(context)) : std::nullopt, std::move(work)});
    }

    void advance(Duration by)
    {
        const Duration end = m_now + by;
        while (!m_due.empty() && m_due.begin()->first <= end) {
            auto next = m_due.extract(m_due.begin());
            m_now = next.key();
            if (!next.mapped().context || *next.mapped().context)
                next.mapped().work();
        }
        m_now = end;
    }

private:
    struct Due
    {
        std::optional<QPointer<const QObject>> context;
        std::function<void()> work;
    };

    QDateTime m_start{{2026, 1, 5}, {9, 0}, Qt::UTC};
    Duration m_now{};
    std::multimap<Duration, Due> m_due;
};

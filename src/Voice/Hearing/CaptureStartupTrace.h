#pragma once

#include <QJsonObject>

#include <mutex>

/// How long after the key's press each step of a capture's start was done. Times are seconds of `Clock::elapsed`.
/// Safe from any thread.
class CaptureStartupTrace
{
public:
    void begin(double time);
    void deactivate();
    void mark(QLatin1StringView name, double time);
    /// True for the first buffer of a capture only.
    bool firstBuffer(double time);

    /// Milliseconds by mark, of the last capture.
    QJsonObject timings() const;

private:
    void store(QLatin1StringView name, double time);

    mutable std::mutex m_lock;
    double m_startedAt = 0;
    bool m_isActive = false;
    QJsonObject m_timings;
};

#pragma once

#include <QDeadlineTimer>

#include <stop_token>

/// A workspace tool ends with its turn, and after 8 s at the latest.
struct ToolDeadline
{
    static constexpr std::chrono::seconds limit{8};

    std::stop_token stop;
    QDeadlineTimer timer = QDeadlineTimer(limit);

    bool isOver() const { return stop.stop_requested() || timer.hasExpired(); }
};

#pragma once

#include "Platform/Pending.h"

#include <QCoroTask>
#include <QList>

/// The right to use one thing, given to one holder at a time in the order of asking. Main thread only.
class WorkerLease
{
public:
    WorkerLease() = default;
    ~WorkerLease();
    WorkerLease(const WorkerLease &) = delete;
    WorkerLease &operator=(const WorkerLease &) = delete;

    /// False if the wait was stopped, or the lease object is gone. A caller that gets true must release the lease, even
    /// after `stop`.
    [[nodiscard]] QCoro::Task<bool> acquire(std::stop_token stop = {});
    void release();
    bool isHeld() const { return m_held; }

private:
    bool m_held = false;
    QList<Pending<bool>> m_waiters;
    std::stop_source m_end;
};

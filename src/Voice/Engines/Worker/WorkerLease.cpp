/*
 * Queues those who ask while the lease is held, and wakes the oldest on release, or all with false
 * when the lease is destroyed.
 */
#include "Voice/Engines/Worker/WorkerLease.h"

WorkerLease::~WorkerLease()
{
    m_end.request_stop();
    for (const Pending<bool> &waiter : std::as_const(m_waiters))
        waiter.fulfil(false);
}

QCoro::Task<bool> WorkerLease::acquire(std::stop_token stop)
{
    if (!std::exchange(m_held, true))
        co_return true;

    const std::stop_token end = m_end.get_token();
    const Pending<bool> turn;
    m_waiters << turn;
    const auto isGiven = co_await turn.wait(stop);
    // The list of waiters is gone by now and must not be touched.
    if (end.stop_requested())
        co_return false;
    // A stopped waiter left in the list would be given the lease and never release it.
    m_waiters.removeOne(turn);
    co_return isGiven.has_value();
}

void WorkerLease::release()
{
    if (m_waiters.isEmpty())
        m_held = false;
    else
        m_waiters.takeFirst().fulfil(true);
}

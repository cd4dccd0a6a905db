#pragma once

#include "Sessions/Continue/ContinueStackPolicy.h"

#include <mutex>

/// The last decision on what to continue. Safe from any thread.
class ContinueStackStore
{
public:
    static ContinueStackStore &shared();

    ContinueStackPolicy::Decision decision() const;
    void setDecision(ContinueStackPolicy::Decision decision);

private:
    mutable std::mutex m_lock;
    ContinueStackPolicy::Decision m_decision;
};

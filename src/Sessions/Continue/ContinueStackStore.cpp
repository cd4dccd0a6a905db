#include "Sessions/Continue/ContinueStackStore.h"

#include "Platform/Platform.h"

ContinueStackStore &ContinueStackStore::shared()
{
    return Platform::current().shared<ContinueStackStore>();
}

ContinueStackPolicy::Decision ContinueStackStore::decision() const
{
    const std::lock_guard lock(m_lock);
    return m_decision;
}

void ContinueStackStore::setDecision(ContinueStackPolicy::Decision decision)
{
    const std::lock_guard lock(m_lock);
    m_decision = std::move(decision);
}

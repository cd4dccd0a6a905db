#include "Platform/Facilities/ScreenLock.h"

#include "Platform/Platform.h"

ScreenLock &ScreenLock::shared()
{
    return Platform::current().shared<ScreenLock>();
}

void ScreenLock::setIsOn(bool isOn, Witness witness)
{
    const int before = isOn ? m_witnesses.fetch_or(witness) : m_witnesses.fetch_and(~witness);
    if ((before != 0) != this->isOn())
        Q_EMIT changed();
}

#include "moc_ScreenLock.cpp"

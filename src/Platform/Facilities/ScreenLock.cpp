#include "Platform/Facilities/ScreenLock.h"

#include "Platform/Platform.h"

ScreenLock &ScreenLock::shared()
{
    return Platform::current().shared<ScreenLock>();
}

void ScreenLock::setIsOn(bool isOn)
{
    if (m_isOn.exchange(isOn) != isOn)
        Q_EMIT changed();
}

#include "moc_ScreenLock.cpp"

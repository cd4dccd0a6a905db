/*
 * Combines the reports of several witnesses as bits, and signals only when the combined answer
 * flips.
 */
#include "Platform/Facilities/ScreenLock.h"

#include "Platform/Platform.h"

ScreenLock &ScreenLock::shared()
{
    return Platform::current().shared<ScreenLock>();
}

void ScreenLock::setIsOn(bool isOn, Witness witness)
{
    const bool wasOn = this->isOn(), wereKeysHeld = areKeysHeld();
    // With `ScreenSaver` and `Session` set (3), clearing `ScreenSaver` leaves 2: still locked.
    m_witnesses = isOn ? m_witnesses | witness : m_witnesses & ~witness;
    if (wereKeysHeld != areKeysHeld())
        Q_EMIT keysChanged();
    if (wasOn != this->isOn())
        Q_EMIT changed();
}

#include "moc_ScreenLock.cpp"

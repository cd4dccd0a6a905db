#pragma once

#include <QObject>

#include <atomic>

/// While the screen is locked, anybody may stand before it. So no key press counts, and nothing is read aloud or typed.
class ScreenLock : public QObject
{
    Q_OBJECT

public:
    static ScreenLock &shared();

    /// Safe from any thread.
    bool isOn() const { return (m_witnesses & ~HeldKeys) != 0; }
    /// True also while the screen isn't locked, but its keys go to another machine or to nobody.
    bool areKeysHeld() const { return m_witnesses != 0; }

    enum Witness { ScreenSaver = 1, Session = 2, HeldKeys = 4, CoveredScreen = 8 };
    /// No witness knows every locker, so the lock is on while one of them says so.
    void setIsOn(bool isOn, Witness witness = ScreenSaver);
    Q_SIGNAL void changed();
    Q_SIGNAL void keysChanged();

private:
    std::atomic<int> m_witnesses = 0;
};

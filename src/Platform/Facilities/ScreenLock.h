#pragma once

#include <QObject>

#include <atomic>

/// While the screen is locked, whoever stands before it isn't the user: nothing that they press counts, nothing is read
/// to them, and nothing is typed for them.
class ScreenLock : public QObject
{
    Q_OBJECT

public:
    static ScreenLock &shared();

    /// Safe from any thread.
    bool isOn() const { return (m_witnesses & ~HeldKeys) != 0; }
    /// Also while everybody may see the screen, but the keys are meant for another machine or for nobody.
    bool areKeysHeld() const { return m_witnesses != 0; }

    enum Witness { ScreenSaver = 1, Session = 2, HeldKeys = 4, CoveredScreen = 8 };
    /// Not every locker is known to every witness: it is on while one of them says so.
    void setIsOn(bool isOn, Witness witness = ScreenSaver);
    Q_SIGNAL void changed();
    Q_SIGNAL void keysChanged();

private:
    std::atomic<int> m_witnesses = 0;
};

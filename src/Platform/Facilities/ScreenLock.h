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
    bool isOn() const { return m_isOn; }
    void setIsOn(bool isOn);
    Q_SIGNAL void changed();

private:
    std::atomic<bool> m_isOn = false;
};

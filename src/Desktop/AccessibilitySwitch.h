#pragma once

#include <QObject>

/// The desktop's own switch that has programs show their controls to others, as it was last seen.
class AccessibilitySwitch : public QObject
{
    Q_OBJECT

public:
    static AccessibilitySwitch &shared();

    bool isOn() const { return m_isOn; }
    void refresh();
    void switchOn();
    Q_SIGNAL void changed();

private:
    void show(bool isOn);

    bool m_isOn = false;
};

/*
 * Reads and sets the desktop's switch through Background, and keeps the last answer, so isOn()
 * returns at once but is false until a first answer has reached show().
 */
#include "Desktop/AccessibilitySwitch.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Accessibility.h"
#include "Platform/Platform.h"

AccessibilitySwitch &AccessibilitySwitch::shared()
{
    return Platform::current().shared<AccessibilitySwitch>();
}

void AccessibilitySwitch::refresh()
{
    Background::run(this, [] { return Platform::current().accessibility->isOn(); }, [this](bool isOn) { show(isOn); });
}

void AccessibilitySwitch::switchOn()
{
    const auto work = [] {
        Platform::current().accessibility->switchOn();
        // Read back, so that a switch that stayed off is shown as off.
        return Platform::current().accessibility->isOn();
    };
    Background::run(this, work, [this](bool isOn) { show(isOn); });
}

void AccessibilitySwitch::show(bool isOn)
{
    m_isOn = isOn;
    Q_EMIT changed();
}

#include "moc_AccessibilitySwitch.cpp"

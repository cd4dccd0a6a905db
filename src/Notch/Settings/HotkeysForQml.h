/*
 * Registers the hotkey binding as a QML value type and the hotkey recorder as an object type.
 */
#pragma once

#include "App/Hotkeys/HotkeyRecorder.h"

#include <QQmlEngine>

struct HotkeyBindingForQml
{
    Q_GADGET
    QML_FOREIGN(HotkeyBinding)
    QML_VALUE_TYPE(hotkeyBinding)
};

struct HotkeyRecorderForQml
{
    Q_GADGET
    QML_FOREIGN(HotkeyRecorder)
    QML_NAMED_ELEMENT(HotkeyRecorder)
};

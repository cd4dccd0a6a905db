#pragma once

#include "Settings/HotkeyBinding.h"

enum class Hotkey { Talk, Type, HudTalk };

namespace BrillhavenSettings {

HotkeyBinding defaultHotkey(Hotkey hotkey);
/// The default while nothing readable is stored.
HotkeyBinding loadHotkey(Hotkey hotkey);
/// How to call its keys: "Right Super".
QString hotkeyLabel(Hotkey hotkey);
/// "Hold {talk}" with the keys as they are set now; {type} and {hud} are the other two hotkeys.
QString withHotkeys(QStringView text);
/// Tells nobody: the caller sends `brillhavenHotkeysDidChange`.
void saveHotkey(Hotkey hotkey, HotkeyBinding binding);
void resetHotkeysToDefaults();

} // namespace BrillhavenSettings

class HotkeyNotifications : public QObject
{
    Q_OBJECT

public:
    static HotkeyNotifications &shared();

    /// A stored binding has changed.
    Q_SIGNAL void brillhavenHotkeysDidChange();
};

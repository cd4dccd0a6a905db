#pragma once

#include "Settings/HotkeyBinding.h"
#include "App/Settings/SettingsPage.h"
#include "Platform/Field.h"

struct HotkeyLine
{
    Q_GADGET
    FIELD(QString, title)
    FIELD(QString, detail)
    FIELD(QString, clash) ///< if the same keys do something else too
    FIELD(HotkeyBinding, binding)
};

/// The three global hotkeys. Two of them may be the same keys.
class HotkeysPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QList<HotkeyLine>, lines)

public:
    explicit HotkeysPage(AppState &app);

    /// `line` is a place in `lines`.
    Q_INVOKABLE void record(int line, const HotkeyBinding &binding);
    Q_INVOKABLE void resetDefaults();
};

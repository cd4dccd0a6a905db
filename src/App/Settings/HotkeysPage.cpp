/*
 * Shows three hotkeys as lines, each with its keys in force, its default and a warning if another
 * has the same keys. The table `rows` ties the place of a line to its hotkey, both for `lines` and
 * for `record`. A recorded binding is saved, then announced through `HotkeyNotifications`, which
 * this page follows too, so the lines and their warnings are read again.
 */
#include "App/Settings/HotkeysPage.h"

#include "App/Hotkeys/HudTalkHotkeyMonitor.h"
#include "Settings/HotkeySettings.h"

#include <array>

using namespace Qt::StringLiterals;

namespace {

// `detail` has a `%1` for the label of the default keys; `confirmation` is the start of the status
// line, and the new label is put after it.
struct Row
{
    Hotkey hotkey;
    QStringView title;
    QStringView detail;
    QStringView confirmation;
};

// The order counts: `record` gets a place in this table, so 1 means `Hotkey::Type`.
constexpr std::array<Row, 3> rows{{
    {Hotkey::Talk, u"Press-to-Talk (island)", u"Hold/toggle matches Voice backend. Default %1.", u"Talk hotkey · "},
    {Hotkey::Type, u"Press-to-Type", u"Dictate into any focused field. Default %1.", u"Type hotkey · "},
    {Hotkey::HudTalk, u"Press-to-Talk (HUD)", u"Talk to the floating companion. Default %1.", u"HUD Talk hotkey · "},
}};

// The HUD hotkey is loaded through its monitor, the other two from the settings.
HotkeyBinding bindingInForce(Hotkey hotkey)
{
    return hotkey == Hotkey::HudTalk ? HudTalkHotkeyMonitor::loadBinding() : BrillhavenSettings::loadHotkey(hotkey);
}

/// A sentence if another hotkey has the same keys; else empty.
QString clashOf(const Row &row)
{
    // Label and `flexibleControl` are levelled out, so that two bindings which differ just in
    // these still count as the same keys.
    const auto keysOf = [](Hotkey hotkey) {
        HotkeyBinding binding = bindingInForce(hotkey);
        binding.label.clear();
        binding.flexibleControl = false;
        return binding;
    };
    for (const Row &other : rows) {
        // The first match in the table is named. If Talk and Type share keys, the line of Talk
        // names "Press-to-Type" and the line of Type names "Press-to-Talk (island)".
        if (other.hotkey != row.hotkey && keysOf(other.hotkey) == keysOf(row.hotkey))
            return u"%1 has the same keys: record others for one of them."_s.arg(other.title);
    }
    return {};
}

} // namespace

HotkeysPage::HotkeysPage(AppState &app) : SettingsPage(app)
{
    follow(&HotkeyNotifications::shared(), &HotkeyNotifications::brillhavenHotkeysDidChange);
}

QList<HotkeyLine> HotkeysPage::lines() const
{
    QList<HotkeyLine> lines;
    for (const Row &row : rows)
        lines << HotkeyLine{row.title.toString(), row.detail.arg(BrillhavenSettings::defaultHotkey(row.hotkey).label),
                            clashOf(row), bindingInForce(row.hotkey)};
    return lines;
}

void HotkeysPage::record(int line, const HotkeyBinding &binding)
{
    // `at` checks the range: a place outside 0 to 2 throws instead of reading past the table.
    const Row &row = rows.at(line);
    BrillhavenSettings::saveHotkey(row.hotkey, binding);
    // Must follow the save, because listeners load the bindings again.
    Q_EMIT HotkeyNotifications::shared().brillhavenHotkeysDidChange();
    report(row.confirmation.toString() + binding.label);
}

void HotkeysPage::resetDefaults()
{
    BrillhavenSettings::resetHotkeysToDefaults();
    report(u"Hotkeys reset"_s);
}

#include "moc_HotkeysPage.cpp"

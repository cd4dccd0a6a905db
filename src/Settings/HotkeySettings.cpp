/*
 * Keeps the three hotkeys in the settings. stored() gives each its key and default, and loading,
 * saving and resetting start from there. Bindings pass through labelled() both when they are
 * loaded and when they are saved, so the label fits the keys. withHotkeys loads the bindings anew
 * on each call, so its text is right only until a hotkey changes.
 */
#include "Settings/HotkeySettings.h"

#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Settings/BrillhavenSettings.h"

using namespace Qt::StringLiterals;

namespace {

struct StoredHotkey
{
    QStringView key;
    HotkeyBinding byDefault;
};

} // namespace

static StoredHotkey stored(Hotkey hotkey)
{
    using enum HotkeyBinding::Mode;
    switch (hotkey) {
    case Hotkey::Talk: return {u"brillhaven.hotkeyTalk.v1", {SingleModifier, Key::rightCommand, 0, Modifier::command}};
    case Hotkey::Type: return {u"brillhaven.hotkeyType.v1", {SingleModifier, Key::rightOption, 0, Modifier::option}};
    case Hotkey::HudTalk:
        return {u"brillhaven.hotkeyHudTalk.v1", {DualChord, Key::function, Key::leftControl, Modifier::control}};
    }
    // The switch returns for each case of Hotkey. A new case needs its own line above, since
    // arriving here is undefined behaviour.
    Q_UNREACHABLE();
}

static HotkeyBinding labelled(HotkeyBinding binding)
{
    binding.refreshLabel(); // a stored one may be of a time when keys were called otherwise
    return binding;
}

HotkeyBinding BrillhavenSettings::defaultHotkey(Hotkey hotkey)
{
    return labelled(stored(hotkey).byDefault);
}

HotkeyBinding BrillhavenSettings::loadHotkey(Hotkey hotkey)
{
    const auto [key, byDefault] = stored(hotkey);
    const QByteArray data = liveStore().bytes(key).value_or(QByteArray());
    return labelled(Json::as<HotkeyBinding>(Json::parse(data)).value_or(byDefault));
}

QString BrillhavenSettings::hotkeyLabel(Hotkey hotkey)
{
    return loadHotkey(hotkey).label;
}

QString BrillhavenSettings::withHotkeys(QStringView text)
{
    QString result = text.toString();
    for (const auto &[name, hotkey] :
         {std::pair("{talk}"_L1, Hotkey::Talk), {"{type}"_L1, Hotkey::Type}, {"{hud}"_L1, Hotkey::HudTalk}}) {
        // The check spares loading a hotkey that the text doesn't mention.
        if (result.contains(name))
            result.replace(name, hotkeyLabel(hotkey));
    }
    return result;
}

void BrillhavenSettings::saveHotkey(Hotkey hotkey, HotkeyBinding binding)
{
    // The key is a view of a string literal, so it outlives the temporary record that stored()
    // returns.
    persist(Json::text(labelled(std::move(binding)).toJson()), stored(hotkey).key);
}

void BrillhavenSettings::resetHotkeysToDefaults()
{
    for (const Hotkey hotkey : {Hotkey::Talk, Hotkey::Type, Hotkey::HudTalk}) {
        // The default is written out as a binding of its own, not left to a missing key. The
        // signal follows each save, so at the first one the other two hotkeys are not reset yet.
        saveHotkey(hotkey, defaultHotkey(hotkey));
        Q_EMIT HotkeyNotifications::shared().brillhavenHotkeysDidChange();
    }
}

HotkeyNotifications &HotkeyNotifications::shared()
{
    return Platform::current().shared<HotkeyNotifications>();
}

#include "moc_HotkeySettings.cpp"

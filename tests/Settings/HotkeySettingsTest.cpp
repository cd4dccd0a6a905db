#include "Settings/HotkeySettings.h"

#include "Settings/BrillhavenSettings.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace BrillhavenSettings;

static constexpr QStringView talkKey = u"brillhaven.hotkeyTalk.v1";

TEST(HotkeySettings, readsAWholeRecordOrTheDefault)
{
    const TestPlatform platform;
    const QByteArray record = R"({"mode":"keyCombo","primaryKeyCode":40,"secondaryKeyCode":0,"requiredModifiers":1179648,"flexibleControl":false,"label":""})";
    const auto with = [&](const char *old, const char *replacement) { return QByteArray(record).replace(old, replacement); };
    const struct { PreferenceValue stored; QString label; } cases[] = {
        {record, u"Shift+Super+K"_s},
        {with(R"("label":"")", R"("label":"Mine","more":1)"), u"Shift+Super+K"_s},
        {with("keyCombo", "triple"), u"Right Super"_s},
        {with(R"("flexibleControl":false,)", ""), u"Right Super"_s},
        {with("false", "0"), u"Right Super"_s},
        {with(":40", ":65536"), u"Right Super"_s},
        {record.chopped(1), u"Right Super"_s},
        {QString::fromUtf8(record), u"Right Super"_s},
    };
    for (const auto &[stored, label] : cases) {
        persist(stored, talkKey);
        EXPECT_EQ(loadHotkey(Hotkey::Talk).label, label);
        EXPECT_TRUE(liveStore().value(talkKey) == stored) << "reading writes nothing";
    }
}

TEST(HotkeySettings, aResetAnnouncesEachOfItsWritesAndASaveNothing)
{
    const TestPlatform platform;
    QStringList announced;
    QObject::connect(&HotkeyNotifications::shared(), &HotkeyNotifications::brillhavenHotkeysDidChange, [&] {
        announced << loadHotkey(Hotkey::Talk).label + u'|' + loadHotkey(Hotkey::Type).label + u'|' + loadHotkey(Hotkey::HudTalk).label;
    });
    for (const Hotkey hotkey : {Hotkey::Talk, Hotkey::Type, Hotkey::HudTalk})
        saveHotkey(hotkey, {HotkeyBinding::Mode::KeyCombo, 113});

    resetHotkeysToDefaults();

    EXPECT_EQ(announced, (QStringList{u"Right Super|F15|F15"_s, u"Right Super|Right Alt|F15"_s, u"Right Super|Right Alt|Scroll Lock + Left Ctrl"_s}));
    EXPECT_EQ(liveStore().bytes(u"brillhaven.hotkeyHudTalk.v1"),
              QByteArray(R"({"flexibleControl":false,"label":"Scroll Lock + Left Ctrl","mode":"dualChord","primaryKeyCode":63,"requiredModifiers":262144,"secondaryKeyCode":59})"));
}

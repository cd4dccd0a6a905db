#include "Settings/HotkeySettings.h"

#include "FakeKeys.h"
#include "ViewStage.h"

#include <QAccessible>
#include <QSignalSpy>

using namespace Qt::StringLiterals;

static QString textsOf(const QQuickItem &item)
{
    QString texts = item.isVisible() && item.inherits("QQuickText") ? item.property("text").toString() + u'|' : QString();
    for (const QQuickItem *child : item.childItems())
        texts += textsOf(*child);
    return texts;
}

TEST(HotkeyRecorderButton, recordsAKeyUnlessItIsClickedAgainOrHidden)
{
    ViewStage stage;
    FakeKeys &keys = FakeKeys::installIn(stage.platform);
    QQuickItem *row = &stage.show("HotkeyRecorderButton { title: 'Talk'; width: 360 }",
                                  {{u"binding"_s, QVariant::fromValue(BrillhavenSettings::defaultHotkey(Hotkey::Talk))}});
    const QSignalSpy changes(row, SIGNAL(recorded(HotkeyBinding)));
    const auto click = [&] { stage.click("record"); };

    click();
    EXPECT_EQ(textsOf(*row), u"Talk|Press new hotkey… (Esc cancel)|A letter, a digit, Home and the like need Ctrl, Alt or Super with them.|Listening…|"_s);
    stage.savePicture(u"HotkeyRecorder"_s);
    click();
    keys.tap(Key::leftShift);
    click();
    row->setVisible(false);
    keys.tap(Key::leftShift);
    row->setVisible(true);
    EXPECT_EQ(textsOf(*row), u"Talk|Right Super|Record|"_s);
    EXPECT_EQ(QAccessible::queryAccessibleInterface(stage.find("record"))->text(QAccessible::Description), u"Right Super"_s);

    click();
    keys.tap(Key::rightControl);
    EXPECT_FALSE(row->property("recording").toBool());
    ASSERT_EQ(changes.size(), 1);
    EXPECT_EQ(changes[0][0].value<HotkeyBinding>().primaryKeyCode, Key::rightControl);
}

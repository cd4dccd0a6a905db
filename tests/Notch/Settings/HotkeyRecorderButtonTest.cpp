#include "App/Hotkeys/HotkeySettings.h"

#include "FakeKeys.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickView>
#include <QSignalSpy>
#include <QTest>

using namespace Qt::StringLiterals;

static QString textsOf(const QQuickItem &item)
{
    QString texts = item.inherits("QQuickText") ? item.property("text").toString() + u'|' : QString();
    for (const QQuickItem *child : item.childItems())
        texts += textsOf(*child);
    return texts;
}

TEST(HotkeyRecorderButton, recordsAKeyUnlessItIsClickedAgainOrHidden)
{
    TestPlatform platform;
    FakeKeys &keys = FakeKeys::installIn(platform);
    QQuickView view;
    view.engine()->addImportPath(u"qrc:/"_s);
    view.setInitialProperties({{u"title"_s, u"Talk"_s}, {u"binding"_s, QVariant::fromValue(BrillhavenSettings::defaultHotkey(Hotkey::Talk))}});
    view.setResizeMode(QQuickView::SizeRootObjectToView);
    view.resize(360, 40);
    view.setSource(QUrl(u"qrc:/Brillhaven/Notch/Settings/HotkeyRecorderButton.qml"_s));
    view.show();
    QQuickItem *row = view.rootObject();
    ASSERT_TRUE(row && QTest::qWaitForWindowExposed(&view));
    const QSignalSpy changes(row, SIGNAL(changed()));
    const auto click = [&] { QTest::mouseClick(&view, Qt::LeftButton, {}, {340, 20}); };

    click();
    EXPECT_EQ(textsOf(*row), u"Talk|Press new hotkey… (Esc cancel)|Listening…|"_s);
    click();
    keys.tap(Key::leftShift);
    click();
    row->setVisible(false);
    keys.tap(Key::leftShift);
    row->setVisible(true);
    EXPECT_EQ(textsOf(*row), u"Talk|Right ⌘|Record|"_s);

    click();
    keys.tap(Key::rightControl);
    EXPECT_EQ(textsOf(*row), u"Talk|Right ⌃|Record|"_s);
    EXPECT_EQ(row->property("binding").value<HotkeyBinding>().primaryKeyCode, Key::rightControl);
    EXPECT_EQ(changes.size(), 1);
}

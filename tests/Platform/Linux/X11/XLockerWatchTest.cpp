#include "Platform/Linux/X11/XLockerWatch.h"

#include "Platform/Facilities/ScreenLock.h"

#include "DesktopTest.h"
#include "Platform/Linux/X11/XProperty.h"

#include <QScreen>

using XLockerWatchTest = DesktopTest;

/// As the window manager knows nothing of it, it is a menu or a locker.
static xcb_window_t showAndHoldInput(const XConnection &x, uint16_t width, uint16_t height,
                                     uint16_t kind = XCB_WINDOW_CLASS_INPUT_OUTPUT)
{
    const xcb_window_t window = xcb_generate_id(x.xcb());
    const uint32_t isUnmanaged = 1;
    xcb_create_window(x.xcb(), XCB_COPY_FROM_PARENT, window, x.root(), 0, 0, width, height, 0,
                      kind, XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT, &isUnmanaged);
    xcb_map_window(x.xcb(), window);
    xcb_grab_keyboard(x.xcb(), true, window, XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
    xcb_grab_pointer(x.xcb(), true, window, 0, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE,
                     XCB_CURRENT_TIME);
    xcb_flush(x.xcb());
    return window;
}

TEST_F(XLockerWatchTest, knowsALockerFromAMenu)
{
    ScreenLock lock;
    new XLockerWatch(lock);
    int changes = 0;
    QObject::connect(&lock, &ScreenLock::changed, [&] { ++changes; });

    XConnection x;
    const xcb_window_t menu = showAndHoldInput(x, 300, 400);
    x.catchUp();
    xcb_destroy_window(x.xcb(), menu);
    const QSize nearlyAll = QGuiApplication::primaryScreen()->size() * qGuiApp->devicePixelRatio() - QSize(2, 2);
    const xcb_window_t locker = showAndHoldInput(x, nearlyAll.width(), nearlyAll.height());
    EXPECT_TRUE(waitUntil([&] { return lock.isOn(); }));
    xcb_destroy_window(x.xcb(), locker);
    xcb_flush(x.xcb());
    EXPECT_TRUE(waitUntil([&] { return !lock.isOn(); }));
    EXPECT_EQ(changes, 2);
}

TEST_F(XLockerWatchTest, aKeyboardSharedWithAnotherMachineLocksNoScreen)
{
    ScreenLock lock;
    new XLockerWatch(lock);
    XConnection x;
    const xcb_window_t unseen = showAndHoldInput(x, 4000, 3000, XCB_WINDOW_CLASS_INPUT_ONLY);
    EXPECT_TRUE(waitUntil([&] { return lock.areKeysHeld(); }));
    EXPECT_FALSE(lock.isOn());
    showAndHoldInput(x, 4000, 3000);
    EXPECT_TRUE(waitUntil([&] { return lock.isOn(); })) << "a locker may come meanwhile";
    xcb_destroy_window(x.xcb(), unseen);
}

TEST_F(XLockerWatchTest, aFullScreenGameLocksNothing)
{
    ScreenLock lock;
    new XLockerWatch(lock);
    XConnection x;
    const xcb_window_t known = xcb_generate_id(x.xcb());
    xcb_create_window(x.xcb(), XCB_COPY_FROM_PARENT, known, x.root(), 0, 0, 300, 200, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                      XCB_COPY_FROM_PARENT, 0, nullptr);
    xcb_map_window(x.xcb(), known);
    xcb_flush(x.xcb());
    ASSERT_TRUE(waitUntil([&] {
        return XProperty(x, x.root(), x.ewmh()->_NET_CLIENT_LIST).numbers().contains(known);
    }));
    showAndHoldInput(x, 4000, 3000);
    int moments = 0;
    EXPECT_TRUE(waitUntil([&] { return lock.areKeysHeld() || ++moments > 100; }));
    EXPECT_FALSE(lock.areKeysHeld());

    XConnection locker;
    xcb_ungrab_keyboard(x.xcb(), XCB_CURRENT_TIME);
    xcb_ungrab_pointer(x.xcb(), XCB_CURRENT_TIME);
    x.catchUp();
    showAndHoldInput(locker, 4000, 3000);
    EXPECT_TRUE(waitUntil([&] { return lock.isOn(); })) << "it may come meanwhile";
}

TEST_F(XLockerWatchTest, findsALockerThatCameFirstAndOutlastsNoGrab)
{
    XConnection x;
    showAndHoldInput(x, 4000, 3000);
    x.catchUp();
    ScreenLock lock;
    new XLockerWatch(lock);
    EXPECT_TRUE(waitUntil([&] { return lock.isOn(); }));

    xcb_ungrab_keyboard(x.xcb(), XCB_CURRENT_TIME); // as a full-screen game does when it pauses
    xcb_ungrab_pointer(x.xcb(), XCB_CURRENT_TIME);
    xcb_flush(x.xcb());
    EXPECT_TRUE(waitUntil([&] { return !lock.isOn(); }));
}

#include "Platform/Facilities/OverlayWindow.h"

#include "Platform/Linux/X11/XConnection.h"

#include "DesktopTest.h"
#include "TestVariable.h"

#include <QWindow>

using OverlayWindowTest = DesktopTest;

TEST_F(OverlayWindowTest, getsItsClicksWhateverXwaylandLiftsAboveIt)
{
    if (ranOnDisplay())
        return;
    const TestVariable wayland("WAYLAND_DISPLAY", "wayland-0");
    const XConnection x;
    const auto isClickedAt = [&x](const QWindow &window) {
        const auto asked = xcb_translate_coordinates(x.xcb(), x.root(), x.root(), 350, 350);
        return x.reply(xcb_translate_coordinates_reply, asked)->child == window.winId();
    };
    QWindow overlay, editor;
    editor.setFlag(Qt::BypassWindowManagerHint);
    OverlayWindow::prepare(overlay);
    for (QWindow *window : {&overlay, &editor}) {
        window->setGeometry(300, 300, 100, 100);
        window->show();
        ASSERT_TRUE(waitUntil([&] { return isClickedAt(*window); }));
    }

    const xcb_configure_notify_event_t told{
        .response_type = XCB_CONFIGURE_NOTIFY, .event = x.root(), .window = xcb_window_t(editor.winId())};
    char event[32]{};
    std::memcpy(event, &told, sizeof told);
    xcb_send_event(x.xcb(), false, x.root(), XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY, event);
    xcb_flush(x.xcb());
    EXPECT_TRUE(waitUntil([&] { return isClickedAt(overlay); }));
}

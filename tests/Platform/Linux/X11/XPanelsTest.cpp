#include "Platform/Linux/X11/XPanels.h"

#include "Platform/Linux/X11/XProperty.h"

#include "DesktopTest.h"

namespace {

struct XPanelsTest : DesktopTest
{
    void setNumbers(xcb_window_t window, xcb_atom_t name, xcb_atom_t type, const QList<quint32> &numbers)
    {
        xcb_change_property(x.xcb(), XCB_PROP_MODE_REPLACE, window, name, type, 32, numbers.size(), numbers.data());
    }

    /// A panel, whose window ends with `x`.
    void show(const QRect &place, const QList<quint32> &reserved)
    {
        const xcb_window_t id = xcb_generate_id(x.xcb());
        xcb_create_window(x.xcb(), XCB_COPY_FROM_PARENT, id, x.root(), int16_t(place.x()), int16_t(place.y()),
                          uint16_t(place.width()), uint16_t(place.height()), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                          XCB_COPY_FROM_PARENT, 0, nullptr);
        setNumbers(id, x.ewmh()->_NET_WM_WINDOW_TYPE, XCB_ATOM_ATOM, {x.ewmh()->_NET_WM_WINDOW_TYPE_DOCK});
        setNumbers(id, x.ewmh()->_NET_WM_STRUT_PARTIAL, XCB_ATOM_CARDINAL, reserved);
        const quint32 isPlacedByUser[18] = {1};
        setNumbers(id, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, {isPlacedByUser, isPlacedByUser + 18});
        xcb_map_window(x.xcb(), id);
        ASSERT_TRUE(waitUntil([&] {
            return XProperty(x, x.root(), x.ewmh()->_NET_CLIENT_LIST).numbers().contains(id);
        }));
    }

    XConnection x;
};

} // namespace

TEST_F(XPanelsTest, leaveTheirOwnScreenLessRoomAndNoOther)
{
    const QRect left(0, 0, 800, 900), right(800, 0, 712, 982);
    show({0, 0, 30, 900}, {30, 0, 0, 0, 0, 899, 0, 0, 0, 0, 0, 0});
    show({0, 860, 800, 40}, {0, 0, 0, 122, 0, 0, 0, 0, 0, 0, 0, 799}); // counted from the end of the higher screen
    EXPECT_EQ(withoutPanels(x, left), QRect(30, 0, 770, 860));
    EXPECT_EQ(withoutPanels(x, right), right);

    const quint32 workspace = XProperty(x, x.root(), x.ewmh()->_NET_CURRENT_DESKTOP).numbers().value(0);
    const xcb_atom_t told = x.atom("_GTK_WORKAREAS_D" + std::to_string(workspace));
    setNumbers(x.root(), told, XCB_ATOM_CARDINAL, {0, 0, 800, 900, 800, 27, 712, 955});
    EXPECT_EQ(withoutPanels(x, right), QRect(800, 27, 712, 955));
    xcb_delete_property(x.xcb(), x.root(), told);
    x.catchUp();
}

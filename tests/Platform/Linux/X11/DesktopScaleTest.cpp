#include "Platform/DesktopScale.h"

#include "Platform/Linux/X11/XConnection.h"

#include "DesktopTest.h"

#include <QtEndian>

namespace {

struct DesktopScaleTest : DesktopTest
{
    ~DesktopScaleTest() override { setFontResolution({}); }

    void set(xcb_window_t window, xcb_atom_t name, const QByteArray &value)
    {
        xcb_change_property(x.xcb(), XCB_PROP_MODE_REPLACE, window, name, XCB_ATOM_STRING, 8, uint32_t(value.size()), value.constData());
        x.catchUp();
    }

    void setFontResolution(const QByteArray &resources) { set(x.root(), XCB_ATOM_RESOURCE_MANAGER, resources); }

    void setGtkScale(int factor)
    {
        QByteArray settings("\0\0\0\0" "\1\0\0\0" "\2\0\0\0" // byte order, serial number, two entries
                            "\0\0\x07\0" "Xft/DPI\0" "\0\0\0\0" "\0\x80\1\0"
                            "\0\0\x17\0" "Gdk/WindowScalingFactor\0" "\0\0\0\0" "\0\0\0\0", 68);
        qToLittleEndian(qint32(factor), settings.end() - 4);
        set(manager, x.atom("_XSETTINGS_SETTINGS"), settings);
    }

    XConnection x;
    const xcb_window_t manager = x.createHiddenWindow();
};

} // namespace

TEST_F(DesktopScaleTest, addsWhatOnlyGtkIsToldAndNothingTwice)
{
    EXPECT_EQ(scaleUnknownToQt(), 1) << "no settings at all";

    xcb_set_selection_owner(x.xcb(), manager, x.atom("_XSETTINGS_S0"), XCB_CURRENT_TIME);
    const struct
    {
        int gtk;
        QByteArray resources;
        double missing;
    } cases[] = {
        {1, "", 1},
        {2, "", 2}, // Xfce
        {2, "*customization: -color\nXft.dpi:\t192\n", 1}, // GNOME
        {1, "Xft.dpi:\t144\n", 1},
    };
    for (const auto &[gtk, resources, missing] : cases) {
        setGtkScale(gtk);
        setFontResolution(resources);
        EXPECT_EQ(scaleUnknownToQt(), missing) << gtk << resources.constData();
    }
}

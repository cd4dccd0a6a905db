#include "Platform/Linux/X11/X11Windows.h"

#include "Platform/Children/OpeningMark.h"
#include "Platform/Linux/X11/XProperty.h"

#include "DesktopTest.h"
#include "TestVariable.h"

#include <QGuiApplication>
#include <QScreen>
#include <QtConcurrentRun>

#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

/// `x` is the other program, whose windows end with it.
struct X11WindowsTest : DesktopTest
{
    /// The windows of the test before may have had the ids that ours will get.
    void SetUp() override
    {
        DesktopTest::SetUp();
        if (!IsSkipped())
            ASSERT_TRUE(waitUntil([this] { return managed().isEmpty(); }));
    }

    QList<quint32> managed() { return XProperty(x, x.root(), atoms._NET_CLIENT_LIST_STACKING).numbers(); }

    xcb_window_t create()
    {
        const xcb_window_t id = xcb_generate_id(x.xcb());
        xcb_create_window(x.xcb(), XCB_COPY_FROM_PARENT, id, x.root(), 0, 0, 400, 300, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                          XCB_COPY_FROM_PARENT, 0, nullptr);
        return id;
    }

    void setText(xcb_window_t id, xcb_atom_t name, std::string_view type, const QByteArray &text)
    {
        xcb_change_property(x.xcb(), XCB_PROP_MODE_REPLACE, id, name, x.atom(type), 8, text.size(), text.data());
    }

    void setNumbers(xcb_window_t id, xcb_atom_t name, xcb_atom_t type, const QList<quint32> &numbers)
    {
        xcb_change_property(x.xcb(), XCB_PROP_MODE_REPLACE, id, name, type, 32, numbers.size(), numbers.data());
    }

    /// Returns when the window manager lists it.
    bool show(xcb_window_t id)
    {
        xcb_map_window(x.xcb(), id);
        return waitUntil([&] { return managed().contains(id); });
    }

    XConnection x;
    const xcb_ewmh_connection_t &atoms = *x.ewmh();
};

QList<WindowId> idsOf(const QList<DesktopWindow> &windows)
{
    QList<WindowId> ids;
    for (const DesktopWindow &window : windows)
        ids << window.id;
    return ids;
}

} // namespace

TEST_F(X11WindowsTest, tellsWhoseWindowAClickWouldReach)
{
    const auto showUnmanaged = [this](quint32 width) {
        const xcb_window_t id = create();
        const uint32_t isUnmanaged = 1;
        xcb_change_window_attributes(x.xcb(), id, XCB_CW_OVERRIDE_REDIRECT, &isUnmanaged);
        xcb_configure_window(x.xcb(), id, XCB_CONFIG_WINDOW_WIDTH, &width);
        xcb_map_window(x.xcb(), id);
        return id;
    };
    const xcb_window_t editor = create(), menu = showUnmanaged(200);
    setNumbers(editor, atoms._NET_WM_PID, XCB_ATOM_CARDINAL, {4321});
    ASSERT_TRUE(show(editor));
    const X11Windows windows(1);
    QPoint middle;
    ASSERT_TRUE(waitUntil([&] { // the window manager may still be moving it
        const DesktopWindow shown = windows.all().value(0);
        middle = QRectF(shown.position, shown.size).center().toPoint();
        return windows.ownerAt(middle) == 4321;
    }));

    const std::array place{uint32_t(middle.x() - 10), uint32_t(middle.y() - 10)};
    const uint32_t above = XCB_STACK_MODE_ABOVE;
    xcb_configure_window(x.xcb(), menu, XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y, place.data());
    xcb_configure_window(x.xcb(), menu, XCB_CONFIG_WINDOW_STACK_MODE, &above);
    xcb_flush(x.xcb());
    EXPECT_TRUE(waitUntil([&] { return windows.ownerAt(middle) == getpid(); }));
}

TEST_F(X11WindowsTest, describesWindowsFrontFirstAndLeavesDocksOut)
{
    const xcb_window_t terminal = create(), editor = create(), dock = create();
    setText(terminal, XCB_ATOM_WM_NAME, "COMPOUND_TEXT", "gr\xfcn \x1b%G—\x1b%@ sh");
    setText(terminal, XCB_ATOM_WM_CLASS, "STRING", "xterm\0XTerm\0"_ba);
    setText(editor, XCB_ATOM_WM_NAME, "STRING", "old");
    setText(editor, atoms._NET_WM_NAME, "UTF8_STRING", "日記");
    setNumbers(editor, atoms._NET_WM_PID, XCB_ATOM_CARDINAL, {4321});
    setNumbers(editor, x.atom("_GTK_FRAME_EXTENTS"), XCB_ATOM_CARDINAL, {10, 30, 20, 40});
    setNumbers(dock, atoms._NET_WM_WINDOW_TYPE, XCB_ATOM_ATOM, {atoms._NET_WM_WINDOW_TYPE_DOCK});
    ASSERT_TRUE(show(terminal) && show(editor) && show(dock));

    X11Windows windows(2);
    windows.activate(editor);
    ASSERT_TRUE(waitUntil([&] { return idsOf(windows.all()) == QList{editor, terminal}; }));
    const QList<DesktopWindow> found = QtConcurrent::run(&X11Windows::all, &windows).result();
    EXPECT_EQ(found[0].title, u"日記"_s);
    EXPECT_EQ(found[0].ownerPid, 4321);
    EXPECT_EQ(found[1].title, u"grün — sh"_s);
    EXPECT_EQ(found[1].ownerName, u"XTerm"_s);
    EXPECT_EQ(found[1].ownerPid, getpid()) << "only the server knows";
    EXPECT_GT(found[1].size.height(), 150) << "with its title bar";
    EXPECT_EQ(found[1].size - found[0].size, QSizeF(20, 30)) << "without the shadow, in points";
}

TEST_F(X11WindowsTest, knowsTheWindowOfTheProgramThatWasStartedLast)
{
    const xcb_window_t terminal = create(), letter = create();
    setText(terminal, x.atom("_NET_STARTUP_ID"), "UTF8_STRING", OpeningMark::make().toUtf8());
    ASSERT_TRUE(show(terminal) && show(letter));
    const X11Windows windows(1);
    EXPECT_TRUE(windows.isOpenedLast(terminal));
    EXPECT_FALSE(windows.isOpenedLast(letter));
    OpeningMark::make();
    EXPECT_FALSE(windows.isOpenedLast(terminal));
}

TEST_F(X11WindowsTest, hearsOfAWindowThatFillsTheScreen)
{
    const QRectF screen = QGuiApplication::primaryScreen()->geometry();
    const xcb_window_t film = create();
    setNumbers(film, atoms._NET_WM_PID, XCB_ATOM_CARDINAL, {4321});
    ASSERT_TRUE(show(film));
    X11Windows windows(1);
    windows.activate(film);
    bool isFull = false;
    QObject::connect(&windows, &Windows::fullScreenChanged, [&] { isFull = windows.fullScreenAt(screen).has_value(); });
    for (const auto change : {XCB_EWMH_WM_STATE_ADD, XCB_EWMH_WM_STATE_REMOVE, XCB_EWMH_WM_STATE_ADD}) {
        xcb_ewmh_request_change_wm_state(x.ewmh(), 0, film, change, atoms._NET_WM_STATE_FULLSCREEN, XCB_NONE, XCB_EWMH_CLIENT_SOURCE_TYPE_OTHER);
        xcb_flush(x.xcb());
        EXPECT_TRUE(waitUntil([&] { return isFull == (change == XCB_EWMH_WM_STATE_ADD); }));
    }
    xcb_destroy_window(x.xcb(), film);
    xcb_flush(x.xcb());
    EXPECT_TRUE(waitUntil([&] { return !isFull; }));
}

TEST_F(X11WindowsTest, aRaisedWindowGetsNoKeys)
{
    const xcb_window_t front = create(), other = create();
    X11Windows windows(1);
    for (const xcb_window_t id : {other, front}) { // one after the other, as a new window may take the keys late
        ASSERT_TRUE(show(id));
        windows.activate(id);
        ASSERT_TRUE(waitUntil([&] { return windows.active() == id && idsOf(windows.all()).first() == id; }));
    }
    windows.raise(other);
    EXPECT_TRUE(waitUntil([&] { return idsOf(windows.all()) == QList{other, front}; }));
    EXPECT_EQ(windows.active(), front);
}

TEST_F(X11WindowsTest, activatingAWindowGoesToItsWorkspace)
{
    const xcb_window_t here = create(), away = create();
    const quint32 workspace = XProperty(x, x.root(), atoms._NET_CURRENT_DESKTOP).numbers().value(0);
    setNumbers(away, atoms._NET_WM_DESKTOP, XCB_ATOM_CARDINAL, {workspace == 0 ? 1U : 0U});
    ASSERT_TRUE(show(here) && show(away));

    X11Windows windows(1);
    bool hasChanged = false;
    QObject::connect(&windows, &Windows::workspaceChanged, [&] { hasChanged = true; });
    EXPECT_TRUE(waitUntil([&] { return idsOf(windows.onScreen()) == QList{here}; }));
    EXPECT_FALSE(hasChanged);

    windows.activate(away);
    EXPECT_TRUE(waitUntil([&] { return hasChanged && windows.active() == away; }));
    EXPECT_EQ(idsOf(windows.onScreen()), QList{away});
}

TEST(X11Windows, withoutADisplayThereAreNone)
{
    const TestVariable display("DISPLAY");
    X11Windows windows(1);
    windows.activate(7);
    EXPECT_TRUE(windows.all().isEmpty());
    EXPECT_EQ(windows.active(), 0U);
}

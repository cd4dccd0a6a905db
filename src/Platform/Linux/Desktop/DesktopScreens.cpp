/*
 * Lists the screens with their whole and their free area, and tells when these change. The signals
 * of Qt that are connected here all end in change, which reads the corners from RandR, forgets the
 * kept list and then emits changed. Both areas of a screen start from placeOf, which prefers
 * RandR's corner to Qt's. With several screens, the panels are looked up through the X connection,
 * and the resulting list is kept for a second.
 */
#include "Platform/Linux/Desktop/DesktopScreens.h"

#include "Platform/Linux/X11/XPanels.h"
#include "Platform/Linux/X11/XProperty.h"

#include <QCursor>
#include <QGuiApplication>
#include <QScreen>

#include <xcb/randr.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

DesktopScreens::DesktopScreens(XConnection &x) : m_x(x), m_isGnomeShell(windowManager(x) == "GNOME Shell"_L1)
{
    // The screens that are there already send no screenAdded.
    for (const QScreen *screen : QGuiApplication::screens())
        watch(screen);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, [this](const QScreen *screen) {
        watch(screen);
        change();
    });
    connect(qGuiApp, &QGuiApplication::screenRemoved, this, &DesktopScreens::change);
    connect(qGuiApp, &QGuiApplication::primaryScreenChanged, this, &DesktopScreens::change);
}

QList<Screen> DesktopScreens::all() const
{
    if (!m_known.isEmpty() && !m_knownUntil.hasExpired())
        return m_known;
    QList<Screen> all;
    for (const QScreen *screen : QGuiApplication::screens()) { // the primary one is first
        const QRectF free = withoutPanels(*screen);
        QRectF frame = placeOf(*screen);
        // GNOME's panel gets the clicks on its strip even if the island lies above it, so the island starts below the
        // panel.
        if (m_isGnomeShell && all.isEmpty())
            frame.setTop(free.top());
        all << Screen{.name = screen->name(),
                      .frame = fromQt(frame),
                      .visibleFrame = fromQt(free),
                      .scale = screen->devicePixelRatio()};
    }
    // A single screen isn't kept: its free area comes from Qt at no great cost. An empty list
    // means that nothing is kept.
    m_known = all.size() > 1 ? all : QList<Screen>();
    m_knownUntil = QDeadlineTimer(1s);
    return all;
}

QRectF DesktopScreens::withoutPanels(const QScreen &screen) const
{
    // Qt's free area is moved by as much as the corner differs from Qt's: if Qt says 1920,0 and
    // RandR 0,0, it moves 1920 to the left.
    if (QGuiApplication::screens().size() == 1)
        return screen.availableGeometry().translated(placeOf(screen).topLeft() - screen.geometry().topLeft());
    // The corner of a screen is in pixels, whatever its scale.
    const QRect whole = placeOf(screen);
    const double scale = screen.devicePixelRatio();
    const QRect pixels(whole.topLeft(), (QSizeF(whole.size()) * scale).toSize());
    const QRect free = ::withoutPanels(m_x, pixels);
    // At scale 2, a screen of 1280x720 with its corner at 1920,0 is 2560x1440 pixels. A panel of
    // 60 pixels at the top leaves 2560x1380 from 1920,60, which becomes 1280x690 from 1920,30:
    // only the distance from the corner is divided, not the corner.
    return {whole.topLeft() + QPointF(free.topLeft() - pixels.topLeft()) / scale, QSizeF(free.size()) / scale};
}

std::optional<QPointF> DesktopScreens::pointer() const
{
    if (qEnvironmentVariableIsSet("WAYLAND_DISPLAY"))
        return {}; // X11 would name the place where the pointer left its last window
    // An empty rectangle takes the pointer through the same conversion as the screens' frames, so
    // the two can be compared.
    const Frame place = fromQt(QRectF(QCursor::pos(), QSizeF(0, 0)));
    return QPointF(place.x, place.y);
}

QPointF DesktopScreens::origin() const
{
    const QScreen *screen = QGuiApplication::primaryScreen();
    // The bottom of a QRectF is top plus height, 1080 for a screen of that height at 0; that of a
    // QRect would be 1079.
    return screen ? QRectF(placeOf(*screen)).bottomLeft() : QPointF();
}

/// When a screen is switched off and another one moves into its place, Qt 6.4 still has the other one's former corner.
void DesktopScreens::readCorners()
{
    // Cleared first, so that placeOf falls back on Qt's corners if RandR is absent or doesn't
    // answer.
    m_corners.clear();
    if (!m_x.isOpen() || !xcb_get_extension_data(m_x.xcb(), &xcb_randr_id)->present)
        return;
    const auto monitors = m_x.reply(xcb_randr_get_monitors_reply, xcb_randr_get_monitors(m_x.xcb(), m_x.root(), true));
    if (!monitors)
        return;
    for (const QScreen *screen : QGuiApplication::screens()) {
        // RandR names a monitor by an atom, so the screen's name is turned into one to be
        // compared. A screen without a match keeps Qt's corner.
        const xcb_atom_t name = m_x.atom(screen->name().toStdString());
        for (auto at = xcb_randr_get_monitors_monitors_iterator(monitors.get()); at.rem > 0;
             xcb_randr_monitor_info_next(&at)) {
            if (at.data->name == name)
                m_corners[screen->name()] = {at.data->x, at.data->y};
        }
    }
}

QRect DesktopScreens::placeOf(const QScreen &screen) const
{
    const QRect told = screen.geometry();
    return {m_corners.value(screen.name(), told.topLeft()), told.size()};
}

void DesktopScreens::change()
{
    // Corners and list must be renewed before the signal, since a listener may call all at once.
    readCorners();
    m_known.clear();
    Q_EMIT changed();
}

void DesktopScreens::watch(const QScreen *screen)
{
    connect(screen, &QScreen::geometryChanged, this, &DesktopScreens::change);
    connect(screen, &QScreen::availableGeometryChanged, this, &DesktopScreens::change);
    connect(screen, &QScreen::physicalDotsPerInchChanged, this, &DesktopScreens::change);
}

#include "Platform/Linux/Desktop/DesktopScreens.h"

#include "Platform/Linux/X11/XProperty.h"

#include <QCursor>
#include <QGuiApplication>
#include <QScreen>

using namespace Qt::StringLiterals;

/// GNOME's panel, on the main screen, takes the clicks there whatever lies above it: that strip is no place for us.
static QRect withoutGnomePanel(const QScreen &screen)
{
    if (&screen != QGuiApplication::primaryScreen())
        return screen.geometry();
    // Qt knows of panels only while there is one screen.
    constexpr int usual = 32;
    const bool isAlone = QGuiApplication::screens().size() == 1;
    const int panel = isAlone ? screen.availableGeometry().top() - screen.geometry().top() : usual;
    return screen.geometry().adjusted(0, panel, 0, 0);
}

DesktopScreens::DesktopScreens(XConnection &x) : m_isGnomeShell(windowManager(x) == "GNOME Shell"_L1)
{
    for (const QScreen *screen : QGuiApplication::screens())
        watch(screen);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, [this](const QScreen *screen) {
        watch(screen);
        Q_EMIT changed();
    });
    connect(qGuiApp, &QGuiApplication::screenRemoved, this, &Screens::changed);
    connect(qGuiApp, &QGuiApplication::primaryScreenChanged, this, &Screens::changed);
}

QList<Screen> DesktopScreens::all() const
{
    QList<Screen> all;
    for (const QScreen *screen : QGuiApplication::screens()) // the primary one is first
        all << Screen{.name = screen->name(),
                      .frame = fromQt(m_isGnomeShell ? withoutGnomePanel(*screen) : screen->geometry()),
                      .visibleFrame = fromQt(screen->availableGeometry()),
                      .scale = screen->devicePixelRatio()};
    return all;
}

std::optional<QPointF> DesktopScreens::pointer() const
{
    if (qEnvironmentVariableIsSet("WAYLAND_DISPLAY"))
        return {}; // X11 would name the place where the pointer left its last window
    const Frame place = fromQt(QRectF(QCursor::pos(), QSizeF(0, 0)));
    return QPointF(place.x, place.y);
}

QPointF DesktopScreens::origin() const
{
    const QScreen *screen = QGuiApplication::primaryScreen();
    return screen ? QRectF(screen->geometry()).bottomLeft() : QPointF();
}

void DesktopScreens::watch(const QScreen *screen)
{
    connect(screen, &QScreen::geometryChanged, this, &Screens::changed);
    connect(screen, &QScreen::availableGeometryChanged, this, &Screens::changed);
    connect(screen, &QScreen::physicalDotsPerInchChanged, this, &Screens::changed);
}

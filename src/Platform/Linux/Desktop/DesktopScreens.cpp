#include "Platform/Linux/Desktop/DesktopScreens.h"

#include <QCursor>
#include <QGuiApplication>
#include <QScreen>

DesktopScreens::DesktopScreens()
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
                      .frame = fromQt(screen->geometry()),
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

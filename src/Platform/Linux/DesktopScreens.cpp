/*
 * Describes Qt's screens with y growing upwards, where Qt's grows downwards. The list is built
 * afresh at each call, and the signals only tell that it is worth asking again.
 */
#include "Platform/Linux/DesktopScreens.h"

#include <QGuiApplication>
#include <QScreen>

DesktopScreens::DesktopScreens()
{
    // Screens that are already there don't cause screenAdded.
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
    QList<QScreen *> screens = QGuiApplication::screens(); // the primary one is first
    if (screens.isEmpty())
        return {};
    // Every area is turned about the primary screen's height. If that is 1080, an area at y 0 with
    // a height of 1040 gets 1080 - 0 - 1040 = 40, and a screen below, at y 1080 and 1080 high,
    // gets -1080.
    const double height = screens.first()->geometry().height();
    const auto turned = [height](const QRect &area) {
        return Frame{double(area.x()), height - area.y() - area.height(), double(area.width()), double(area.height())};
    };
    QList<Screen> all;
    for (const QScreen *screen : std::as_const(screens))
        all << Screen{.name = screen->name(),
                      .frame = turned(screen->geometry()),
                      .visibleFrame = turned(screen->availableGeometry()),
                      .scale = screen->devicePixelRatio()};
    return all;
}

void DesktopScreens::watch(const QScreen *screen)
{
    connect(screen, &QScreen::geometryChanged, this, &Screens::changed);
    connect(screen, &QScreen::availableGeometryChanged, this, &Screens::changed);
    connect(screen, &QScreen::physicalDotsPerInchChanged, this, &Screens::changed);
}

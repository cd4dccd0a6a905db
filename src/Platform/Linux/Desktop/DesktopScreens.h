#pragma once

#include "Platform/Facilities/Screens.h"

class QScreen;

class DesktopScreens : public Screens
{
public:
    DesktopScreens();

    QList<Screen> all() const override;
    std::optional<QPointF> pointer() const override;

private:
    QPointF origin() const override;
    void watch(const QScreen *screen);
};

/*
 * Lists the screens that Qt knows and tells of changes.
 */
#pragma once

#include "Platform/Screens.h"

class QScreen;

class DesktopScreens : public Screens
{
public:
    DesktopScreens();

    QList<Screen> all() const override;

private:
    void watch(const QScreen *screen);
};

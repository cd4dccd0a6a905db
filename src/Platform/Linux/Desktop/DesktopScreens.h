#pragma once

#include "Platform/Facilities/Screens.h"

class QScreen;
class XConnection;

class DesktopScreens : public Screens
{
public:
    explicit DesktopScreens(XConnection &x);

    QList<Screen> all() const override;
    std::optional<QPointF> pointer() const override;

private:
    QPointF origin() const override;
    void watch(const QScreen *screen);

    const bool m_isGnomeShell;
};

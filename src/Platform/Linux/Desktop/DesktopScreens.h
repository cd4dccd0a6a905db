#pragma once

#include "Platform/Facilities/Screens.h"

#include <QDeadlineTimer>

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
    void change();
    QRectF withoutPanels(const QScreen &screen) const;

    XConnection &m_x;
    const bool m_isGnomeShell;
    mutable QList<Screen> m_known; ///< of several; nothing tells when their panels change
    mutable QDeadlineTimer m_knownUntil;
};

#pragma once

#include "Platform/Facilities/Screens.h"

#include <QDeadlineTimer>
#include <QHash>
#include <QRect>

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
    void readCorners();
    QRect placeOf(const QScreen &screen) const;
    QRectF withoutPanels(const QScreen &screen) const;

    XConnection &m_x;
    const bool m_isGnomeShell;
    QHash<QString, QPoint> m_corners; ///< the screens' top left corners, by name
    /// Several screens, for a moment only: there is no signal when their panels change.
    mutable QList<Screen> m_known;
    mutable QDeadlineTimer m_knownUntil;
};

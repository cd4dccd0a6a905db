#pragma once

#include "Platform/Facilities/Windows.h"

#include <QPointer>
#include <QWindow>

#include <atomic>
#include <memory>

class KeyDoor;
class XConnection;

/// The windows that the window manager lists. Programs that speak only Wayland are not among them.
class X11Windows : public Windows
{
public:
    /// `scale`: pixels a point.
    explicit X11Windows(double scale);
    ~X11Windows() override;

    QList<DesktopWindow> all() const override;
    int ownerAt(QPoint pixel) const override;
    WindowId active() const override;
    void activate(WindowId id) override;
    bool hasKeys(const QWindow &window) const override;
    void giveKeysTo(QWindow &overlay) override;
    void raise(WindowId id) override;
    bool place(WindowId id, const QRectF &frame) override;
    bool hasSeveralTabs(const DesktopWindow &window) const override;
    bool moveTabOut(const DesktopWindow &window) override;

    /// For every press of the left button. i3 believes that the window that it gave the keys to still has them while an
    /// overlay does, and moves them nowhere on a click into it.
    void followClick();

private:
    bool overlayHasKeys() const;
    void insistOn(WindowId id);

    /// Not that of the keys: a worker that waits for an answer takes events off the line, and would delay them.
    const std::unique_ptr<XConnection> m_x;
    std::unique_ptr<KeyDoor> m_door; ///< on Wayland, while an overlay of ours has the keys
    std::atomic<WindowId> m_doorId = 0;
    QPointer<QWindow> m_overlay; ///< that got the keys last
    WindowId m_lender = 0; ///< from which it got them
    WindowId m_heir = 0; ///< to which they go from there
    const double m_scale;
    quint32 m_shadowName = 0; ///< of the property in which a window says how much of it is its own shadow
};

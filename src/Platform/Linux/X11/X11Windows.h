#pragma once

#include "Platform/Facilities/Windows.h"

#include <QPointer>
#include <QTimer>
#include <QWindow>

#include <atomic>
#include <memory>

class KeyDoor;
class XConnection;

/// The windows that the window manager lists. Programs that speak only Wayland are not among them.
class X11Windows : public Windows
{
public:
    /// `scale` is the number of pixels for each of Qt's units.
    explicit X11Windows(double scale);
    ~X11Windows() override;

    QList<DesktopWindow> all() const override;
    int ownerAt(QPoint pixel) const override;
    WindowId active() const override;
    bool isOpenedLast(WindowId id) const override;
    void activate(WindowId id) override;
    bool hasKeys(const QWindow &window) const override;
    void giveKeysTo(QWindow &overlay) override;
    void raise(WindowId id) override;
    bool place(WindowId id, const QRectF &frame) override;
    bool hasSeveralTabs(const DesktopWindow &window) const override;
    bool moveTabOut(const DesktopWindow &window) override;

    /// Call it for every press of the left button. While an overlay has the keys, i3 still takes them to be in the last
    /// window, and doesn't give them back when the user clicks there.
    void followClick();

private:
    void noteChange(quint32 property);
    void followFront();
    bool overlayHasKeys() const;
    void insistOn(WindowId id);

    /// Another connection than that of `XKeys`: a thread that waits for an answer here also takes in events, and would
    /// delay keys.
    const std::unique_ptr<XConnection> m_x;
    std::unique_ptr<KeyDoor> m_door; ///< under Wayland, while an overlay has the keys
    std::atomic<WindowId> m_doorId = 0;
    QPointer<QWindow> m_overlay; ///< the overlay that got the keys last
    WindowId m_lender = 0; ///< the window that had them before
    WindowId m_heir = 0; ///< the window that is to get them next
    WindowId m_front = 0;
    QTimer m_arranging; ///< one change comes as several
    const double m_scale;
    quint32 m_shadowName = 0; ///< the property that tells how much of a window is only its shadow
    quint32 m_markName = 0; ///< the property for `OpeningMark`
};

#pragma once

#include <QList>
#include <QObject>
#include <QRectF>
#include <QString>

#include <memory>
#include <optional>

class QWindow;

using WindowId = quint32; ///< 0 is none

struct DesktopWindow
{
    WindowId id = 0;
    int ownerPid = 0; ///< 0 if unknown
    QString ownerName;
    QString title;
    QSizeF size; ///< with its title bar
    int layer = 0; ///< 0 for an ordinary window; palettes, menus and banners lie higher
    bool isOnScreen = true; ///< neither minimised nor on another workspace
    bool isDialog = false;
    bool isFullScreen = false; ///< covers the desktop's panels too
    bool isModal = false; ///< until it is closed, its program's other windows take no input
    QPointF position; ///< of its top left corner, as Qt counts
    QString kind = {}; ///< what its program calls such a window, "Msgcompose"; most have their own name here
    WindowId transientFor = 0; ///< the window that it was opened for, which may be another program's
};

/// The windows of all programs, without the desktop's background and docks. Safe from any thread.
class Windows : public QObject
{
    Q_OBJECT

public:
    /// The front one first; none where the desktop keeps them to itself.
    virtual QList<DesktopWindow> all() const { return {}; }
    QList<DesktopWindow> onScreen() const;
    /// Another program's window that fills the screen with this frame, as Qt counts, unless a window lies above it.
    std::optional<DesktopWindow> fullScreenAt(const QRectF &screen) const;

    /// The process whose window a click at this pixel of the desktop would reach, menus included; 0 if unknown.
    virtual int ownerAt(QPoint /*pixel*/) const { return 0; }

    /// The window that has the keys; none while the island has them.
    virtual WindowId active() const { return 0; }
    Q_SIGNAL void activeChanged();
    /// Whether it came with the latest program that Brillhaven has started.
    virtual bool isOpenedLast(WindowId) const { return false; }
    /// Asks for a window to be restored, raised and given the keys: only if the user has asked for it, else use
    /// `raise`. The desktop may refuse. Without a window, the keys go nowhere.
    virtual void activate(WindowId) {}

    /// Whether what is typed goes to this window of Brillhaven.
    virtual bool hasKeys(const QWindow &window) const;
    /// `activate` for an overlay of Brillhaven, which the window manager doesn't know.
    virtual void giveKeysTo(QWindow &overlay);
    /// Asks for a window to be shown above the others. The keys stay where they are.
    virtual void raise(WindowId) {}

    // These three wait for other programs: never on the main thread.
    /// Gives a window this frame, title bar included, as Qt counts. True if it was then found there.
    virtual bool place(WindowId, const QRectF &) { return false; }
    /// False also for a terminal that can't be asked.
    virtual bool hasSeveralTabs(const DesktopWindow &) const { return false; }
    /// Moves the current tab to a window of its own. True if a new window came of it.
    virtual bool moveTabOut(const DesktopWindow &) { return false; }

    Q_SIGNAL void workspaceChanged();
    /// `fullScreenAt` may have another answer.
    Q_SIGNAL void fullScreenChanged();
};

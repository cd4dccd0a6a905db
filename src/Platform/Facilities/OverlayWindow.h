#pragma once

#include <functional>
#include <memory>

class QObject;
class QPoint;
class QRegion;
class QWindow;

/// A transparent window above all others, on every workspace, that takes no activation by itself.
namespace OverlayWindow {

/// To be called before the window is first shown.
void prepare(QWindow &window);
/// `prepare` for a painted window that is only looked at: it takes neither clicks nor keys.
void prepareSign(QWindow &window);

/// Puts it above all others. On a locked screen that waits for the unlocking: what it shows is for the user alone.
void raise(QWindow &window);

/// While a created window changes its size, what it still shows keeps its place on the screen.
void keepPictureInPlace(QWindow &window);

/// Clicks and drops outside the region reach the window beneath.
void setInputShape(QWindow &window, const QRegion &region);

/// As long as the result lives, a click at that pixel of the desktop goes past all windows of Brillhaven.
[[nodiscard]] std::shared_ptr<void> letThroughAt(QPoint pixel);

/// False if the desktop, as on Wayland, gives the window every click on it, whatever its shape. The window must then be
/// no larger than what it shows, or nobody can click what lies beneath.
bool letsClicksThrough();

/// False if the desktop paints transparent parts black. The window must then be masked to what it shows.
bool showsTransparency();

/// Calls `changed` when the answer of `showsTransparency` may have changed, as long as `context` lives.
void watchTransparency(QObject *context, std::function<void()> changed);

} // namespace OverlayWindow

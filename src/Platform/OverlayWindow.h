#pragma once

class QRegion;
class QWindow;

/// A transparent window above all others, on every workspace, that takes no activation by itself.
namespace OverlayWindow {

/// To be called before the window is first shown.
void prepare(QWindow &window);

/// Clicks and drops outside the region reach the window beneath.
void setInputShape(QWindow &window, const QRegion &region);

/// False if the desktop paints transparent parts black. The window must then be masked to what it shows.
bool showsTransparency();

} // namespace OverlayWindow

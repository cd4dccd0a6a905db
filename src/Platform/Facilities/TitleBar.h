#pragma once

class QWindow;

/// What the desktop draws above a window of ours.
namespace TitleBar {

/// Matches a dark window, on desktops that have such title bars. To be called before the window is first shown.
void makeDark(QWindow &window);

} // namespace TitleBar

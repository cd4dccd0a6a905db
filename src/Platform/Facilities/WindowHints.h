#pragma once

class QWindow;

/// What the window manager is told of an ordinary window of Brillhaven, before it is first shown.
namespace WindowHints {

/// For a dark window, on desktops that have such title bars.
void darkenTitleBar(QWindow &window);

/// Tiling window managers leave it its size. For all others it stays as it is.
void keepUntiled(QWindow &window);

} // namespace WindowHints

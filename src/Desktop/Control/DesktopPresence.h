#pragma once

#include <chrono>

/// The banner that says that the assistant is working the desktop. Main thread only.
namespace DesktopPresence {

/// For a while, if the user wants it at all.
void show();
void hide();
/// Replaces whatever delay was set before.
void scheduleAutoHide(std::chrono::milliseconds delay);

} // namespace DesktopPresence

#pragma once

#include <chrono>

/// The banner that says that the assistant is working the desktop. Main thread only.
namespace DesktopPresence {

/// For a while, if the user wants it at all.
void show();
void hide();
/// In place of an earlier one.
void scheduleAutoHide(std::chrono::milliseconds delay);

} // namespace DesktopPresence

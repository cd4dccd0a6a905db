#pragma once

#include "Platform/Facilities/Tray.h"

class AppState;

/// The submenu in which the user chooses another brain.
namespace BrainMenu {

TrayMenu items(AppState &app);

} // namespace BrainMenu

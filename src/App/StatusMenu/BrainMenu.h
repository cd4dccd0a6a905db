#pragma once

#include "Platform/Facilities/Tray.h"

class AppState;

/// The status menu's way to another brain.
namespace BrainMenu {

/// As things stand now.
TrayMenu items(AppState &app);

} // namespace BrainMenu

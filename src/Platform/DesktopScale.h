#pragma once

/// By how much the desktop enlarges programs beyond what Qt finds out by itself; 1 if Qt knows all. Some desktops tell
/// only GTK. To be asked before the application is made.
double scaleUnknownToQt();

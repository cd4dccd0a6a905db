#pragma once

class AppState;

/// Sets up what goes on between turns. It reads the files of the talk thread and the timers, so it belongs to the start.
void startCompanionLoop(AppState &app);

#pragma once

class AppState;

/// Sets up what goes on between turns. It reads the talk thread's file, so it belongs to the start.
void startCompanionLoop(AppState &app);

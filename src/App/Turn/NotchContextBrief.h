#pragma once

#include <QString>

class AppState;

/// The live state of the program as a list for a brain. It is made of what is in memory.
QString notchContextBrief(const AppState &app);

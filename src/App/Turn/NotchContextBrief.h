#pragma once

#include <QCoroTask>

class AppState;

/// The live state of the program as a list for a brain, as it was at the call. `app` may end meanwhile.
[[nodiscard]] QCoro::Task<QString> notchContextBrief(const AppState &app);
/// The part that comes with every question; a tool has the rest.
[[nodiscard]] QCoro::Task<QString> turnContextBrief(const AppState &app);

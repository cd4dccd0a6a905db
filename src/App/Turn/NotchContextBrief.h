#pragma once

#include <QCoroTask>

class AppState;

/// The live state of the program as a list for a brain, as it was at the call. `app` may end meanwhile.
[[nodiscard]] QCoro::Task<QString> notchContextBrief(const AppState &app);

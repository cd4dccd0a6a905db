#pragma once

#include <QCoroTask>

class AppState;

enum class AskedAt { Companion, Elsewhere }; ///< only at the companion is the window beneath it "this window"

/// The live state of the program as a list for a brain, as it was at the call. `app` may end meanwhile.
[[nodiscard]] QCoro::Task<QString> notchContextBrief(const AppState &app, AskedAt place = AskedAt::Elsewhere);
/// The part that comes with every question; a tool has the rest.
[[nodiscard]] QCoro::Task<QString> turnContextBrief(const AppState &app, AskedAt place);

#pragma once

#include "Desktop/MacActionResult.h"

#include <QCoroTask>
#include <QStringList>

#include <stop_token>

/// Hands a task in the user's own Chrome or Chromium to the outside program `browser-harness`.
namespace BrowserHarnessService {

struct Status
{
    bool unlocked = false;
    QString binaryPath; ///< empty if it was not found

    bool binaryFound() const { return !binaryPath.isEmpty(); }
    QString detail() const;
};

/// Switched on, under the terms of this version.
bool isUnlocked();
/// Looks at the usual places only.
[[nodiscard]] QCoro::Task<Status> status();
/// Looks on the search path too.
[[nodiscard]] QCoro::Task<QString> recheckDetail();

[[nodiscard]] QCoro::Task<MacActionResult> runTask(QString task, QString pageHint, bool confirmed,
                                                   std::stop_token stop = {});

} // namespace BrowserHarnessService

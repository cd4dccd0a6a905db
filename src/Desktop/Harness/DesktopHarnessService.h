#pragma once

#include "Desktop/MacActionResult.h"

#include <QCoroTask>

#include <stop_token>

/// Hands a task of several steps to the outside program `desktop-harness`.
namespace DesktopHarnessService {

[[nodiscard]] QCoro::Task<MacActionResult> runTask(QString task, bool confirmed, std::stop_token stop = {});

} // namespace DesktopHarnessService

#pragma once

#include <QCoroTask>
#include <QString>

#include <stop_token>

/// Hands a task of several steps to the outside program `desktop-harness`.
namespace DesktopHarnessService {

/// Answers with the tool line.
[[nodiscard]] QCoro::Task<QString> runTask(QString task, bool confirmed, std::stop_token stop = {});

} // namespace DesktopHarnessService

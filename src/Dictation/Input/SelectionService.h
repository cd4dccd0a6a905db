#pragma once

#include "Platform/Facilities/Accessibility.h"

#include <QCoroTask>
#include <QString>

#include <optional>

/// The selected text of a program's focused field; without a process, that of the active window.
namespace SelectionService {

/// None if it is empty, or a password.
QCoro::Task<std::optional<QString>> readSelectedText(std::optional<int> targetPID);
[[nodiscard]] QCoro::Task<Written> replaceSelectedText(QString text, std::optional<int> targetPID);

} // namespace SelectionService

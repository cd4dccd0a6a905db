#pragma once

#include "Desktop/MacActionResult.h"

#include <QCoroTask>

/// An empty text stands for none.
namespace MacProductivityService {

[[nodiscard]] QCoro::Task<MacActionResult> notesCreate(QString title, QString body, QString folder);
/// Into the note of that very title if there is one, else a new one.
[[nodiscard]] QCoro::Task<MacActionResult> notesWrite(QString title, QString body);
/// To the note of that name.
[[nodiscard]] QCoro::Task<MacActionResult> notesAppend(QString title, QString text);
/// Both look at the names only.
[[nodiscard]] QCoro::Task<MacActionResult> notesSearch(QString query, int limit);
[[nodiscard]] QCoro::Task<MacActionResult> notesOpen(QString query);

} // namespace MacProductivityService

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
/// By the notes' names, or, if none fits, by their texts.
[[nodiscard]] QCoro::Task<MacActionResult> notesSearch(QString query, int limit);
/// The note whose name fits best, or else the notes program.
[[nodiscard]] QCoro::Task<MacActionResult> notesOpen(QString query);

} // namespace MacProductivityService

#pragma once

#include <QCoroTask>
#include <QString>

/// Each action answers with its tool line. An empty text stands for none.
namespace MacProductivityService {

[[nodiscard]] QCoro::Task<QString> notesCreate(QString title, QString body, QString folder);
/// Both look at the names only.
[[nodiscard]] QCoro::Task<QString> notesSearch(QString query, int limit);
[[nodiscard]] QCoro::Task<QString> notesOpen(QString query);

} // namespace MacProductivityService

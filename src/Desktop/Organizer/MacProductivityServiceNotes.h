#pragma once

#include <QCoroTask>
#include <QString>

namespace MacProductivityService {

/// Answers with its tool line. An empty text stands for none.
/// Stand-in: there are no notes yet.
inline QCoro::Task<QString> notesCreate(QString /*title*/, QString /*body*/, QString /*folder*/)
{
    co_return QStringLiteral("FAILED: notes_create — this version of Brillhaven can't do that yet. Nothing was done.");
}

} // namespace MacProductivityService

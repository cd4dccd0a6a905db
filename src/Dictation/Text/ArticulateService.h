#pragma once

#include <QString>

/// Drops fillers and slang from what was said, by fixed rules. Safe from any thread.
namespace ArticulateService {

/// A long text of several clauses becomes a sentence and numbered requirements.
QString articulate(const QString &text);

} // namespace ArticulateService

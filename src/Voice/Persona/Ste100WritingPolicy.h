#pragma once

#include <QString>

/// Rules of plain technical writing that a persona may follow.
namespace Ste100WritingPolicy {

QString personaWithSte(const QString &persona, bool enabled);

} // namespace Ste100WritingPolicy

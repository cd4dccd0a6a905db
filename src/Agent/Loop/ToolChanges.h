#pragma once

#include "Language/TurnAnswer.h"

#include <QStringList>

namespace RivuderoToolLoop {

/// What the tool has changed, in one line. Empty if it has failed, or only reads.
QString changeBy(const QString &tool, const QString &result);

/// The answer of a turn that ended early: what was done stands first, and is not denied.
TurnAnswer withChanges(const QStringList &changes, TurnAnswer answer);

} // namespace RivuderoToolLoop

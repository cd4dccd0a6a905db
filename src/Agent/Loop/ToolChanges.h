#pragma once

#include "Language/TurnAnswer.h"

#include <QStringList>

namespace RivuderoToolLoop {

/// For the user, below an answer. Empty if nothing was changed.
QString listed(const QStringList &changes);
/// The answer of a turn that ended early: what was done stands first, and is not denied.
TurnAnswer withChanges(const QStringList &changes, TurnAnswer answer);

} // namespace RivuderoToolLoop

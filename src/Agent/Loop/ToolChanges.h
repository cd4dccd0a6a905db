#pragma once

#include "Language/TurnAnswer.h"

#include <QStringList>

namespace RivuderoToolLoop {

/// What became of the calls that change something, a line each.
struct ToolChanges
{
    QStringList done;
    QStringList failed; ///< of those that the user had approved
};

/// For the user, below an answer. Empty if there is nothing to tell.
QString listed(const ToolChanges &changes);
/// The answer of a turn that ended early: what was done stands first, and is not denied.
TurnAnswer withChanges(const ToolChanges &changes, TurnAnswer answer);

} // namespace RivuderoToolLoop

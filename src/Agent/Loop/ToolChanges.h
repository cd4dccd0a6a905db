#pragma once

#include "Language/TurnAnswer.h"
#include "Tools/BrainTool.h"

namespace RivuderoToolLoop {

/// What became of the calls that change something.
struct ToolChanges
{
    struct Change
    {
        QString line; ///< for the user
        const BrainTool *tool = nullptr;
        QString file = {}; ///< the name of the one that it writes
        QString folder = {}; ///< that has the file now
        QString order = {}; ///< what it tells an agent
        bool isCommand = false; ///< and stands in `ran`
    };

    QList<Change> done;
    QList<Change> failed;
    QStringList ran; ///< commands, told whatever the brain says of them
    QList<Change> asked; ///< cards ask the user about these

    /// Adds the changes of the next round, which may reach in another way what had failed.
    void add(const ToolChanges &next);
};

/// What the user must still learn below the brain's own words: what was not done, and a changed file unless they name
/// it and its folder. Without any words, all that was done.
QString untold(const ToolChanges &changes, const QString &words = {},
               const QString &failures = QStringLiteral("Not done"));
/// The answer of a turn that ended early: what was done stands first, and is not denied.
TurnAnswer withChanges(const ToolChanges &changes, TurnAnswer answer);

} // namespace RivuderoToolLoop

/*
 * Gives QML the records, enumerations and model of the session feed, through the macros of
 * RecordsForQml.h.
 */
#pragma once

#include "App/Sessions/SessionFeedModel.h"
#include "Notch/RecordsForQml.h"
#include "Sessions/Feed/StackFolds.h"

RECORD_FOR_QML(FoldButton, foldButton)
RECORD_FOR_QML(HiddenSession, hiddenSession)
RECORD_FOR_QML(HiddenSessions, hiddenSessions)
RECORD_FOR_QML(SessionCard, sessionCard)
RECORD_FOR_QML(SessionFeedRow, sessionFeedRow)
RECORD_FOR_QML(SessionHistoryButton, sessionHistoryButton)
RECORD_FOR_QML(SessionSelection, sessionSelection)
RECORD_FOR_QML(SubagentsChip, subagentsChip)
RECORD_FOR_QML(WorkspaceHeader, workspaceHeader)

ENUMS_FOR_QML(AgentColors)
ENUMS_FOR_QML(SessionCardMarks)
ENUMS_FOR_QML(SessionFeedRows)

struct SessionFeedModelForQml
{
    /* The model gets a capitalised name because QML handles it by reference, and not by copy like
       the records above. */
    Q_GADGET
    QML_FOREIGN(SessionFeedModel)
    QML_NAMED_ELEMENT(SessionFeedModel)
};

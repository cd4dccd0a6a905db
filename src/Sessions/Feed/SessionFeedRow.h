#pragma once

#include "Platform/Field.h"

namespace SessionFeedRows {
Q_NAMESPACE

/// Beside each kind stands the type of the row's `content`.
enum Kind {
    RunPanel,
    EmptyLine, ///< text
    Heading, ///< text
    Card, ///< SessionCard
    Chip, ///< SubagentsChip
    Workspace, ///< WorkspaceHeader
    WorkspaceHeading, ///< text
    Fold, ///< FoldButton
    Hidden, ///< HiddenSessions
    History, ///< SessionHistoryButton
};
Q_ENUM_NS(Kind)

} // namespace SessionFeedRows

/// One row of the list of sessions. Stacks are taken apart into rows, so that only what is in view gets an item.
struct SessionFeedRow
{
    Q_GADGET
    Q_PROPERTY(int kind MEMBER kind CONSTANT)

public:
    QString id; ///< a row of this id is always of the same kind
    SessionFeedRows::Kind kind = SessionFeedRows::Card;
    FIELD(QVariant, content)
    FIELD(int, gapBelow)
    FIELD(double, opacity, 1)

    bool operator==(const SessionFeedRow &) const = default;
};

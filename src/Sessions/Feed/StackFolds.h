#pragma once

#include "Platform/Field.h"
#include "Sessions/Feed/SessionCardStack.h"

/// Stands for the sub-agents of a folded stack.
struct SubagentsChip
{
    Q_GADGET
    FIELD(QString, stackId)
    FIELD(QString, summary)
    FIELD(QString, help)
    FIELD(QList<int>, pips) ///< the `SessionCardMarks::Activity` of the first five
    FIELD(int, beyondPips)
    FIELD(bool, hasParent)
    FIELD(bool, emphasized)
    FIELD(bool, stale)

public:
    /// A stack without a parent goes by `name`.
    static SubagentsChip of(const SessionCardStack &stack, const QString &name);
    bool operator==(const SubagentsChip &) const = default;
};

/// Heads a workspace of Velmora Bot, folded or not.
struct WorkspaceHeader
{
    Q_GADGET
    FIELD(QString, stackId)
    FIELD(QString, title)
    FIELD(QString, path)
    FIELD(QString, counts)
    FIELD(QString, help)
    FIELD(bool, expanded)
    FIELD(bool, emphasized)

public:
    static WorkspaceHeader of(const VelmoraBotGroupingPolicy::Group &group, bool expanded);
    bool operator==(const WorkspaceHeader &) const = default;
};

/// Ends an unfolded stack, and folds it.
struct FoldButton
{
    Q_GADGET
    FIELD(QString, stackId)
    FIELD(QString, title)
    FIELD(QString, symbol)
    FIELD(bool, hasParent)

public:
    static FoldButton of(const SessionCardStack &stack);
    bool operator==(const FoldButton &) const = default;
};

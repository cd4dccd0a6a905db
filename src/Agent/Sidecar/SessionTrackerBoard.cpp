#include "Agent/Sidecar/SessionTrackerBoard.h"

#include <algorithm>

QList<SessionTrackerNode> SessionTrackerSnapshot::agents() const
{
    QList<SessionTrackerNode> steps = nodes;
    steps.removeIf([](const SessionTrackerNode &node) { return node.isRoot; });
    return steps;
}

int SessionTrackerSnapshot::runningCount() const
{
    return int(std::ranges::count(agents(), SessionTrackerNode::NodeStatus::Running, &SessionTrackerNode::status));
}

#include "moc_SessionTrackerBoard.cpp"

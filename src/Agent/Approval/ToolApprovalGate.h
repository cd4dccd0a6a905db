#pragma once

#include <QObject>
#include <QVariantMap>

#include <optional>

/// Holds a tool call back until the user approves it. No turn calls tools yet, so it holds none.
class ToolApprovalGate : public QObject
{
    Q_OBJECT

public:
    static ToolApprovalGate &shared();

    /// From any thread, with the texts "callID", "tool", "reason" and "argsSummary".
    Q_SIGNAL void toolApprovalNeeded(const QVariantMap &call);

    /// The line that confirms it; none if no such call waits.
    std::optional<QString> approvePendingCall(const QString & /*callID*/) { return std::nullopt; }
    /// A newer call stays.
    void dropPendingCall(const QString & /*callID*/) {}
};

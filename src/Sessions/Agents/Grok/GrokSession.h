#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/Agents/Grok/GrokSummary.h"
#include "Sessions/LiveAgentKind.h"

class ScanContext;

/// A session of Grok or OpenGrok as it was found, before its conversation is read.
struct GrokSession
{
    QString id;
    QString sessionDir; ///< empty if it has none yet
    QString cwd;
    QDateTime activityAt;
    std::optional<int> pid;

    GrokSummary summary(const ScanContext &scan) const;
    /// If `cwd` tells nothing, looks for a better one in the summary and the conversation.
    void settleFolder(const ScanContext &scan);
    AgentSession card(const ScanContext &scan, LiveAgentKind kind) const;

private:
    QString transcriptPath() const;
};

#pragma once

#include "Agent/Digest/OutputDigest.h"
#include "Agent/Verifier/WorkVerifier.h"
#include "App/Turn/ChatHistoryPolicy.h"

/// What finished turns leave for those that follow.
struct TurnMemory
{
    std::optional<OutputDigest> lastOutputDigest;
    bool skipDigestOnce = false;
    std::optional<WorkVerifier::Verdict> lastWorkVerification;
    std::optional<QString> lastHandsSkillId;
    QStringList lastCompletedTools;
    std::optional<QString> lastCompletedSkillId;
    ChatHistoryPolicy::Cut historyCut;
};

#pragma once

#include "Agent/Verifier/WorkVerifier.h"
#include "App/Turn/ChatHistoryPolicy.h"

/// What finished turns leave for those that follow.
struct TurnMemory
{
    bool skipDigestOnce = false;
    std::optional<WorkVerifier::Verdict> lastWorkVerification;
    std::optional<QString> lastHandsSkillId;
    QStringList lastCompletedTools;
    std::optional<QString> lastCompletedSkillId;
    ChatHistoryPolicy::Cut historyCut;
};

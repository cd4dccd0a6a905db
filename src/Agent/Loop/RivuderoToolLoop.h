#pragma once

#include "Agent/Approval/ToolApprovalPolicy.h"
#include "Agent/Loop/TurnScope.h"
#include "Agent/Tools/ToolHost.h"
#include "Channels/ChatTurnOrigin.h"
#include "Language/TurnAnswer.h"
#include "Language/Utterance.h"
#include "Voice/Brains/BrainMessage.h"

#include <QSet>

/// A turn in which the brain may call tools, round after round, until it answers or a rule stops it.
namespace RivuderoToolLoop {

struct Request
{
    QString userText; ///< as it goes to the brain
    QList<BrainImage> images = {}; ///< that the question is about
    Host host;
    QList<BrainMessage> priorMessages; ///< the oldest first
    QString policyAddendum;
    std::optional<QSet<QString>> allowedToolNames; ///< none or an empty set allows every tool
    ChatTurnOrigin origin = ChatTurnOrigin::Unknown;
    std::optional<QString> approvalUserText; ///< the user's own words
    Utterance said; ///< what was asked, without any evidence around it
    ToolApprovalPolicy::Read read = ToolApprovalPolicy::Read::Nothing; ///< before the first call, beside what was asked
};

/// Every failure ends in a reply too.
[[nodiscard]] QCoro::Task<TurnAnswer> run(Request request, TurnScope scope);

/// The quicker model that Super Fast mode uses in place of the chosen one, if there is such a one.
std::optional<QString> superFastCloudModelOverride(
    const OrchestratorBrainScope::Snapshot &brain = OrchestratorBrainScope::effective());

} // namespace RivuderoToolLoop

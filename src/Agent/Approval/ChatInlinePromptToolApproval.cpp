#include "Channels/ChatInlinePrompt.h"

#include "Agent/Approval/IslandConfirm.h"
#include "Settings/SettingsChoices.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::ToolApprovalPosture;

ChatInlinePrompt ChatInlinePrompt::toolApproval(const IslandConfirm &call, ToolApprovalPosture posture)
{
    using enum ChatInlineAction::Kind;
    QString explanation = u"%1 blocked (%2): %3"_s.arg(call.tool, Cases::label(posture), call.reason);
    if (const QString arguments = call.detail.trimmed(); !arguments.isEmpty())
        explanation += u'\n' + arguments;
    ChatInlinePrompt prompt{
        .id = "tool-gate-"_L1 + call.id,
        .title = u"Approve this call?"_s,
        .detail = explanation,
        .actions =
            {{.id = u"grant"_s, .title = u"Allow this call"_s, .kind = GrantTools, .payload = call.id, .primary = true},
             {u"auto"_s, u"Set Auto"_s, SetToolPosture, QVariant::fromValue(ToolApprovalPosture::Auto)},
             {u"retry"_s, u"Retry last ask"_s, RetryLastUserTurn},
             {u"settings"_s, u"Open Settings"_s, OpenSettings},
             {u"dismiss"_s, u"Dismiss"_s, Dismiss}},
        .createdAt = call.createdAt,
        .style = Style::Tools,
    };
    // Auto has brought the card itself, and would bring it again.
    if (posture == ToolApprovalPosture::Auto)
        prompt.actions.removeIf([](const ChatInlineAction &action) { return action.kind == SetToolPosture; });
    return prompt;
}

/*
 * Builds the reply to a spoken turn without a configured brain: the selected service's own text
 * about its absence, or else a general pointer to the settings.
 */
#include "Voice/Talk/TalkBrainPolicy.h"

#include "Voice/Brains/BrainService.h"

using namespace Qt::StringLiterals;

TurnAnswer TalkBrainPolicy::unconfiguredReply(const OrchestratorBrainScope::Snapshot &brain)
{
    TurnAnswer answer = BrainService::of(brain).absence.inTalk;
    if (answer.isEmpty()) {
        answer = {u"Talk heard you, but there is no working brain yet.\n\n"
                  "• Pick Local LLM, NVIDIA NIM, Grok, or OpenAI in Settings → Brain"_s,
                  u"Pick a brain in Settings to talk."_s};
    }
    // Set for both texts, so the service's own one counts as a failure too.
    answer.isFailure = true;
    return answer;
}

std::optional<TurnAnswer> TalkBrainPolicy::unconfiguredAnswer(const OrchestratorBrainScope::Snapshot &brain,
                                                              bool isConfigured)
{
    // No answer here means that a brain is configured.
    return isConfigured ? std::nullopt : std::optional(unconfiguredReply(brain));
}

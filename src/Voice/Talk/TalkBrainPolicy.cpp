#include "Voice/Talk/TalkBrainPolicy.h"

#include "Voice/Brains/BrainService.h"

using namespace Qt::StringLiterals;

QString TalkBrainPolicy::unconfiguredReply(const OrchestratorBrainScope::Snapshot &brain)
{
    const QString own = BrainService::of(brain).absence.spoken;
    return own.isEmpty()
        ? u"SPEAK: Pick a brain in Settings to talk.\nCHAT:\nTalk heard you, but there is no working brain yet.\n\n"
          "• Pick Local LLM, NVIDIA NIM, Grok, or OpenAI in Settings → Brain"_s
        : own;
}

std::optional<QString> TalkBrainPolicy::unconfiguredAnswer(const OrchestratorBrainScope::Snapshot &brain,
                                                           bool isConfigured)
{
    return isConfigured ? std::nullopt : std::optional(unconfiguredReply(brain));
}

#include "Voice/Brains/BrainService.h"

#include "Settings/BrainSettings.h"
#include "Settings/ProviderAddresses.h"

using namespace Qt::StringLiterals;

BrainService BrainServices::claude()
{
    const QString needsKey = u"Claude needs an Anthropic API key — paste it under Claude in Settings → Brain."_s;
    return {
        .name = u"Claude"_s,
        .title = u"Claude (Anthropic)"_s,
        .detail = u"Claude Messages for Talk and sessions. Needs an Anthropic API key."_s,
        .badge = u"Claude"_s,
        .model = BrainService::ModelSetting::of<BrillhavenSettings::llmClaudeModel>(),
        .models = {u"claude-sonnet-5"_s, u"claude-haiku-4-5-20251001"_s, u"claude-opus-5"_s, u"claude-fable-5-1"_s},
        .modelsTitle = u"Claude models"_s,
        .keyFile = KeyFile{u"ANTHROPIC_API_KEY", u"anthropic.env"},
        .keyName = u"Anthropic API key"_s,
        .keyPrefix = u"sk-ant-"_s,
        .keySource = u"console.anthropic.com"_s,
        .transport = BrainConfig::AnthropicMessages,
        .configure =
            [](BrainConfig &config, const OrchestratorBrainScope::Snapshot &) {
                config.baseURL = ProviderAddresses::current().anthropic;
            },
        .proof = BrainService::Proof::Answer,
        .whenMissing = needsKey.chopped(1),
        .missingLabel = u"no claude"_s,
        .whenOnline = u"Claude Messages responded recently · %1"_s,
        .absence = {.line = needsKey},
        .overload = {u"Claude is busy — try again in a few seconds."_s,
                     u"• Wait ~10s and ask again\n"
                     "• Island Usage can still be near empty — this is not about the 5h bar\n"
                     "• Or pick another brain in Settings → Brain"_s},
        .setup = BrainService::SetupCard{3, u"claude"_s, u"Claude"_s, u"With an Anthropic API key"_s},
    };
}

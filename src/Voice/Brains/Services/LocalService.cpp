#include "Voice/Brains/BrainService.h"

#include "Settings/BrainSettings.h"
#include "Voice/Brains/HudBrainPolicy.h"

#include <QUrl>

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr QStringView openRouterAddress = u"https://openrouter.ai/api/v1";

/// A server elsewhere is called by its name, and the user isn't told to start it.
static void adapt(BrainService &service, const QString &serverAddress)
{
    const QUrl url(HudBrainPolicy::shownAddress(normalizeLocalBaseURL(serverAddress)));
    if (!url.scheme().startsWith("http"_L1) || url.host().isEmpty() || isOwnMachine(serverAddress))
        return;
    const bool isOpenRouter = url.host() == QUrl(openRouterAddress.toString()).host();
    service.name = isOpenRouter ? u"OpenRouter"_s : u"the server at "_s + url.authority();
    service.title = BrainService::atStart(service.name);
    service.badge = isOpenRouter ? service.name : url.host();
    const QString line = u"%1 doesn't answer — check the connection, or pick another brain in Settings → Brain."_s.arg(
        BrainService::atStart(service.name));
    service.inPrompt = service.name + u" %1 @ %2"_s;
    service.whenSilent.clear();
    service.absence = {.line = line};
    service.overload = {BrainService::atStart(service.name) + u" is busy — try again in a few seconds."_s,
                        u"• Wait ~10s and ask again\n• Or choose another model or brain in Settings → Brain"_s};
    service.thinking = nullptr;
    service.limits = {.maxTokens = service.limits.maxTokens};
}

BrainService BrainServices::local()
{
    return {
        .name = u"local LLM"_s,
        .title = u"Local LLM (Ollama / LM Studio / Qwen)"_s,
        .detail = u"OpenAI-compatible server: local, or OpenRouter at %1."_s.arg(openRouterAddress),
        .badge = u"local"_s,
        .inPrompt = u"local %1 @ %2"_s,
        .model = BrainService::ModelSetting::of<llmLocalModel>(),
        .models = {u"qwen3.5:35b"_s, u"qwen3:32b"_s, u"qwen2.5:32b"_s, u"qwen2.5-coder:32b"_s, u"qwen2.5:14b"_s,
                   u"llama3.1:70b"_s, u"llama3.3:70b"_s, u"deepseek-r1:32b"_s, u"mistral-small3.1"_s, u"gemma3:27b"_s},
        .modelsTitle = u"Presets"_s,
        .configure =
            [](BrainConfig &config, const OrchestratorBrainScope::Snapshot &brain) {
                config.baseURL = normalizeLocalBaseURL(brain.baseURL);
                config.bearer = KeyFile::pasted(brain.apiKey);
                config.isLocal = isOwnMachine(brain.baseURL);
            },
        .addServer =
            [](OrchestratorBrainScope::Snapshot &brain) {
                brain.baseURL = llmLocalBaseURL();
                brain.apiKey = llmLocalAPIKey.of(brain.baseURL);
            },
        .adapt = adapt,
        .listsForAll = true,
        .longestSilence = 300s, // a model on this machine first reads the whole question
        .proof = BrainService::Proof::Listing,
        .missingLabel = u"llm off"_s,
        .whenSilent = u"Local LLM offline — start Ollama/LM Studio and load %1"_s,
        .absence =
            {.line = u"Local LLM offline — start Ollama/LM Studio with your Qwen model, or switch brain to OpenAI in "
                     "Settings."_s,
             .inChat = u"Local LLM isn't reachable. Start your Qwen server (Ollama/LM Studio) or switch brain to "
                       "OpenAI."_s,
             .hint = u"Local LLM offline — start Ollama/LM Studio, or switch brain in Settings."_s},
        .overload = {u"Local brain is busy — try again."_s, u"• Wait a moment or switch model in Settings → Brain"_s},
        .thinking =
            [](const QString &model) { return u"Thinking on local "_s + HudBrainPolicy::shortModelName(model); },
        .limits = {.pageTokens = 520, .sessionTokens = 360, .maxTokens = 120},
        .setup = BrainService::SetupCard{4, u"openrouter"_s, u"OpenRouter"_s, u"One key, many models"_s,
                                         openRouterAddress.toString(), u"anthropic/claude-sonnet-4.5"_s},
    };
}

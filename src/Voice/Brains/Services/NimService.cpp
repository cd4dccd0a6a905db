#include "Voice/Brains/BrainService.h"

#include "Platform/Text.h"
#include "Settings/BrainSettings.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

static constexpr QStringView authFailed = u"**NIM auth failed**\n\n"
                                          u"• Settings → Brain → NVIDIA NIM → paste `nvapi-…` key\n"
                                          u"• Or set `NVIDIA_API_KEY` / `NGC_API_KEY` in the environment\n"
                                          u"• Base URL should be `%1` (cloud)\n\n"
                                          u"%2";
static constexpr QStringView notFound =
    u"**NIM 404** on `%1` — this is NVIDIA, not ChatGPT.\n\n"
    u"• Confirm the id is the full slug (e.g. `minimaxai/minimax-m3`, not `minimax-m3`)\n"
    u"• Enable Public API Endpoints for that model at build.nvidia.com\n"
    u"• Or switch Settings → Brain → NVIDIA NIM → **Llama 3.1 8B**\n\n"
    u"%2";
static constexpr QStringView rateLimited =
    u"**NIM 429** — rate limit on integrate.api.nvidia.com. Not ChatGPT / Codex.\n\n"
    u"• Wait ~10s and ask again\n"
    u"• Settings → Brain is still NVIDIA NIM (`%1`)\n\n"
    u"%2";
static constexpr QStringView timedOut =
    u"**NVIDIA NIM timed out** on `%1`.\n\n"
    u"• Hosted **Llama 3.3 70B** often hangs with no response — switch model\n"
    u"• Settings → Brain → NVIDIA NIM → try **Llama 3.1 8B**, **Mistral Nemotron**, or **MiniMax M3**\n"
    u"%2• Cold starts can take 15–30s; ask once more after switching\n\n"
    u"%3";
static constexpr QStringView stallingModel = u"• Your current model is a 70B id that has been stalling on cloud NIM\n";

static TurnAnswer reply(BrainComplaint complaint, const QString &model, const QString &detail)
{
    using enum BrainComplaint;
    switch (complaint) {
    case KeyRefused:
        return {authFailed.arg(llmNimBaseURL.byDefault, detail), u"NVIDIA NIM auth failed — check your API key."_s};
    case UnknownModel: return {notFound.arg(model, detail), u"NVIDIA NIM returned 404 for this model."_s};
    case TooOften: return {rateLimited.arg(model, detail), u"NVIDIA NIM rate-limited — try again in a few seconds."_s};
    case TimedOut: break;
    default: return {};
    }
    const bool stalls = Text::containsAny(model.toLower(), {u"70b", u"llama-3.3-70"});
    return {timedOut.arg(model, stalls ? stallingModel : QStringView(), Text::first(detail, 160)),
            u"NIM timed out — try a faster model."_s};
}

static void adapt(BrainService &service, const QString &serverAddress)
{
    if (isOwnMachine(serverAddress)) {
        service.limits.pageTokens = 520;
        service.limits.sessionTokens = 360;
    }
}

BrainService BrainServices::nim()
{
    const QString place = u"Settings → Brain → NVIDIA NIM (API key"_s;
    return {
        .name = u"NVIDIA NIM"_s,
        .title = u"NVIDIA NIM"_s,
        .detail = u"OpenAI-compatible NIM: cloud (build.nvidia.com key) or local http://127.0.0.1:8000/v1."_s,
        .badge = u"NIM"_s,
        .inPrompt = u"NVIDIA NIM %1 @ %2"_s,
        .model = BrainService::ModelSetting::of<llmNimModel>(),
        .models = {u"meta/llama-3.1-8b-instruct"_s, u"mistralai/mistral-nemotron"_s, u"minimaxai/minimax-m3"_s,
                   u"nvidia/llama-3.3-nemotron-super-49b-v1"_s, u"minimaxai/minimax-m2.7"_s, u"z-ai/glm5"_s,
                   u"moonshotai/kimi-k2.6"_s, u"mistralai/mistral-large-3"_s, u"mistralai/mistral-nemo"_s,
                   u"nvidia/nemotron-3.5-lightning"_s, u"deepseek-ai/deepseek-r1"_s},
        .modelsTitle = u"NIM model presets"_s,
        .configure =
            [](BrainConfig &config, const OrchestratorBrainScope::Snapshot &brain) {
                config.baseURL = normalizeNimBaseURL(brain.baseURL);
                config.bearer = brain.apiKey;
                config.isLocal = isOwnMachine(config.baseURL);
            },
        .addServer =
            [](OrchestratorBrainScope::Snapshot &brain) {
                brain.baseURL = llmNimBaseURL();
                brain.apiKey = llmNimAPIKey.of(brain.baseURL);
            },
        .adapt = adapt,
        .listsForAll = true,
        .forbidsWrongKeys = true,
        .proof = BrainService::Proof::Listing,
        .whenMissing = u"NVIDIA NIM needs an API key (build.nvidia.com) or the NVIDIA_API_KEY environment variable"_s,
        .missingLabel = u"nim off"_s,
        .absence = {.line = u"NVIDIA NIM not ready — %1 or local :8000)."_s.arg(place),
                    .inChat =
                        u"NVIDIA NIM isn't configured. %1 from build.nvidia.com, or local base URL)."_s.arg(place),
                    .hint = u"NVIDIA NIM isn't ready — Settings → Brain → NVIDIA NIM."_s,
                    .atWindow = u"NVIDIA NIM not ready — set base URL + API key in Settings → Brain (or "
                                "NVIDIA_API_KEY)."_s},
        .overload = {u"NVIDIA NIM is busy — try again in a few seconds."_s,
                     u"• Wait ~10s and ask again\n"
                     "• Check model + key in Settings → Brain → NVIDIA NIM"_s},
        .reply = reply,
        .thinking = [](const QString &model) { return "NIM "_L1 + Text::first(model.section(u'/', -1), 18); },
        .limits = {.context = 2200, .maxTokens = 120},
        .limitsWhenFast = BrainService::Limits{.context = 1200, .maxTokens = 96},
    };
}

#include "Agent/Replies/BrainFailureReplies.h"

#include "Platform/Text.h"
#include "Settings/BrainSettings.h"

using namespace Qt::StringLiterals;

constexpr QStringView claudeNeedsCredentials =
    u"Claude needs credentials — Settings → Brain → Claude → Sign in with Claude CLI, then Recheck and Test; or save an Anthropic API key.";
constexpr QStringView nimAuthFailed = u"SPEAK: NVIDIA NIM auth failed — check your API key.\n"
                                      u"CHAT:\n"
                                      u"**NIM auth failed**\n\n"
                                      u"• Settings → Brain → NVIDIA NIM → paste `nvapi-…` key\n"
                                      u"• Or set `NVIDIA_API_KEY` / `NGC_API_KEY` in the environment\n"
                                      u"• Base URL should be `%1` (cloud)\n\n"
                                      u"%2";
constexpr QStringView nimNotFound =
    u"SPEAK: NVIDIA NIM returned 404 for this model.\n"
    u"CHAT:\n"
    u"**NIM 404** on `%1` — this is NVIDIA, not ChatGPT.\n\n"
    u"• Confirm the id is the full slug (e.g. `minimaxai/minimax-m3`, not `minimax-m3`)\n"
    u"• Enable Public API Endpoints for that model at build.nvidia.com\n"
    u"• Or switch Settings → Brain → NVIDIA NIM → **Llama 3.1 8B**\n\n"
    u"%2";
constexpr QStringView nimRateLimited = u"SPEAK: NVIDIA NIM rate-limited — try again in a few seconds.\n"
                                       u"CHAT:\n"
                                       u"**NIM 429** — rate limit on integrate.api.nvidia.com. Not ChatGPT / Codex.\n\n"
                                       u"• Wait ~10s and ask again\n"
                                       u"• Settings → Brain is still NVIDIA NIM (`%1`)\n\n"
                                       u"%2";
constexpr QStringView nimTimedOut =
    u"SPEAK: NIM timed out — try a faster model.\n"
    u"CHAT:\n"
    u"**NVIDIA NIM timed out** on `%1`.\n\n"
    u"• Hosted **Llama 3.3 70B** often hangs with no response — switch model\n"
    u"• Settings → Brain → NVIDIA NIM → try **Llama 3.1 8B**, **Mistral Nemotron**, or **MiniMax M3**\n"
    u"%2• Cold starts can take 15–30s; ask once more after switching\n\n"
    u"%3";
constexpr QStringView nimStallingModel = u"• Your current model is a 70B id that has been stalling on cloud NIM\n";
constexpr QStringView grokAuthFailed = u"SPEAK: Grok login expired — run grok login.\n"
                                       u"CHAT:\n"
                                       u"**Grok auth failed**\n\n"
                                       u"• Run `grok login` in a terminal\n"
                                       u"• Settings → Brain should stay on Grok (xAI) — this is not ChatGPT\n"
                                       u"• Then ask again\n\n"
                                       u"%1";

namespace {

struct Overload
{
    QStringView headline;
    QStringView advice;
};

} // namespace

static Overload overloadOf(LLMProvider provider)
{
    switch (provider) {
    case LLMProvider::OpenAI:
        return {u"ChatGPT is overloaded right now — try again in a few seconds.",
                u"• Wait ~10s and ask again\n"
                u"• Settings → Brain → Local LLM\n"
                u"• Or add a Platform `sk-…` key — Brillhaven will auto-fallback when Codex is down"};
    case LLMProvider::Local:
        return {u"Local brain is busy — try again.", u"• Wait a moment or switch model in Settings → Brain"};
    case LLMProvider::Grok:
        return {u"Grok is busy — try again in a few seconds.",
                u"• Wait ~10s and ask again\n"
                u"• Run `grok login` if the xAI session expired\n"
                u"• Or pick another brain in Settings → Brain"};
    case LLMProvider::Claude:
        return {u"Claude throttled this request — retry, or use an API key.",
                u"• Island Usage can still be near empty — this is often an API-style 429, not the 5h bar\n"
                u"• Settings → Brain → Claude → use an Anthropic API key\n"
                u"• Or pick another brain"};
    case LLMProvider::AppleFoundation: break; // there is none to be busy
    case LLMProvider::Nim:
        return {u"NVIDIA NIM is busy — try again in a few seconds.",
                u"• Wait ~10s and ask again\n"
                u"• Check model + key in Settings → Brain → NVIDIA NIM"};
    }
    return {};
}

static QString onDeviceNotReady()
{
    return u"No brain is chosen yet. Pick one in Settings → Brain."_s;
}

/// The brief is written for a brain. The user gets whole lines, without the indented details.
static QString headlines(const QString &sessions, qsizetype most)
{
    QStringList lines = sessions.split(u'\n');
    lines.removeIf([](const QString &line) { return line.startsWith(u' '); });
    const QString all = lines.join(u'\n');
    const QString opening = Text::first(all, most);
    return opening.size() == all.size() ? all : opening.left(opening.lastIndexOf(u'\n')) + u"\n- …"_s;
}

QString RivuderoToolLoop::unconfiguredBrainReply(LLMProvider provider, const QString &sessions)
{
    const QString snapshot = u"\n\nSessions:\n"_s + headlines(sessions, 400);
    switch (provider) {
    case LLMProvider::OpenAI:
        return u"I can only peek at sessions without a cloud key. Live snapshot:\n%1\nAdd OpenAI auth or switch Settings → Brain to Local LLM."_s
            .arg(headlines(sessions, 500));
    case LLMProvider::Local:
        return u"Local LLM isn't reachable. Start your Qwen server (Ollama/LM Studio) or switch brain to OpenAI."_s
            + snapshot;
    case LLMProvider::Grok:
        return u"Grok isn't signed in. Run `grok login` — this brain is xAI, not ChatGPT."_s + snapshot;
    case LLMProvider::Nim:
        return u"NVIDIA NIM isn't configured. Settings → Brain → NVIDIA NIM (API key from build.nvidia.com, or local base URL)."_s
            + snapshot;
    case LLMProvider::Claude:
    case LLMProvider::AppleFoundation: break;
    }
    return unconfiguredBrainLine(provider) + snapshot;
}

QString RivuderoToolLoop::unconfiguredBrainLine(LLMProvider provider)
{
    switch (provider) {
    case LLMProvider::OpenAI: return u"Hey — I need OpenAI auth in Settings to talk, boss."_s;
    case LLMProvider::Local:
        return u"Local LLM offline — start Ollama/LM Studio with your Qwen model, or switch brain to OpenAI in Settings."_s;
    case LLMProvider::Grok:
        return u"Grok isn't signed in — run `grok login` in a terminal, or switch brain in Settings."_s;
    case LLMProvider::Claude: return claudeNeedsCredentials.toString();
    case LLMProvider::Nim: return u"NVIDIA NIM not ready — Settings → Brain → NVIDIA NIM (API key or local :8000)."_s;
    case LLMProvider::AppleFoundation: break;
    }
    return onDeviceNotReady();
}

QString RivuderoToolLoop::brainOfflineHint(LLMProvider provider, const QString &purpose)
{
    switch (provider) {
    case LLMProvider::OpenAI: return u"Need OpenAI / local LLM in Settings %1."_s.arg(purpose);
    case LLMProvider::Local: return u"Local LLM offline — start Ollama/LM Studio, or switch brain in Settings."_s;
    case LLMProvider::Grok: return u"Grok isn't signed in — run `grok login`. This brain is xAI, not ChatGPT."_s;
    case LLMProvider::Nim: return u"NVIDIA NIM isn't ready — Settings → Brain → NVIDIA NIM."_s;
    case LLMProvider::Claude:
    case LLMProvider::AppleFoundation: break;
    }
    return unconfiguredBrainLine(provider);
}

QString RivuderoToolLoop::brainErrorReply(const ChatCompletionsClient::ClientError &error,
                                          const ChatCompletionsClient::Brain &brain)
{
    using ChatCompletionsClient::ClientError;
    if (error.kind == ClientError::OutOfRoom || error.kind == ClientError::TooLong)
        return error.sentence; // which says what helps
    const QString lower = error.sentence.toLower();
    const QString detail = Text::first(error.sentence, 200);
    if (Text::containsAny(lower,
                          {u"overload", u"too many requests", u"rate limit", u"servers are currently", u"503",
                           u"http 500", u"http 502"})) {
        const auto [headline, advice] = overloadOf(brain.provider);
        return u"SPEAK: %1\nCHAT:\n**Brain temporarily unavailable** (provider overload).\n\n%2\n\n%3"_s.arg(
            headline, advice, detail);
    }

    const bool isAuthFailure = Text::containsAny(lower, {u"401", u"auth"});
    if (brain.provider == LLMProvider::Grok && isAuthFailure)
        return grokAuthFailed.arg(detail);
    if (brain.provider == LLMProvider::Nim) {
        if (isAuthFailure)
            return nimAuthFailed.arg(BrillhavenSettings::llmNimBaseURL.byDefault, detail);
        if (Text::containsAny(lower, {u"404", u"not found"}))
            return nimNotFound.arg(brain.nimModel, detail);
        if (lower.contains("429"_L1))
            return nimRateLimited.arg(brain.nimModel, detail);
        if (Text::containsAny(lower, {u"timed out", u"timeout", u"http 0"})) {
            const bool stalls = Text::containsAny(brain.nimModel.toLower(), {u"70b", u"llama-3.3-70"});
            return nimTimedOut.arg(brain.nimModel, stalls ? nimStallingModel : QStringView(), Text::first(detail, 160));
        }
    }
    if (error.kind == ClientError::MissingCredentials)
        return u"The brain needs a key or a sign-in. See Settings → Brain.\n\n"_s + error.sentence;
    if (error.status == 401 || error.status == 403)
        return u"The brain refused the key or the sign-in. Renew it in Settings → Brain.\n\n"_s + error.sentence;
    if (error.status == 404)
        return u"The brain doesn't know the chosen model. Choose another in Settings → Brain.\n\n"_s + error.sentence;
    const QString reply = u"Rivudero brain error: "_s + error.sentence;
    // A local brain counts as set up although its server may never have been started.
    const bool isOffline = brain.provider == LLMProvider::Local && lower.contains("cannot reach"_L1);
    return isOffline ? reply + "\n\n"_L1 + brainOfflineHint(brain.provider, {}) : reply;
}

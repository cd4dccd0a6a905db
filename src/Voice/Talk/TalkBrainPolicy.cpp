#include "Voice/Talk/TalkBrainPolicy.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::LLMProvider;

QString TalkBrainPolicy::unconfiguredReply(LLMProvider provider)
{
    switch (provider) {
    case LLMProvider::Local:
        return u"SPEAK: Local brain is offline — pick a brain.\nCHAT:\n"
               u"Local LLM isn’t reachable. Start Ollama / LM Studio, or pick another brain in Settings → Brain."_s;
    case LLMProvider::Claude:
        return u"Claude needs credentials — Settings → Brain → Claude → Sign in with Claude CLI, "
               u"then Recheck and Test; or save an Anthropic API key."_s;
    case LLMProvider::AppleFoundation:
        return u"SPEAK: Pick a brain in Settings to talk.\nCHAT:\n"
               u"Pick a brain in Settings → Brain (Local LLM, NVIDIA NIM, Grok, or OpenAI)."_s;
    case LLMProvider::Nim:
        return u"SPEAK: NIM isn’t ready — pick a brain.\nCHAT:\n"
               u"NVIDIA NIM isn’t configured. Settings → Brain → NVIDIA NIM (API key or local :8000), "
               u"or pick another brain."_s;
    case LLMProvider::OpenAI:
    case LLMProvider::Grok: break;
    }
    return u"SPEAK: Pick a brain in Settings to talk.\nCHAT:\nTalk heard you, but there is no working brain yet.\n\n"
           u"• Pick Local LLM, NVIDIA NIM, Grok, or OpenAI in Settings → Brain"_s;
}

std::optional<QString> TalkBrainPolicy::unconfiguredAnswer(LLMProvider provider, bool isConfigured)
{
    return isConfigured ? std::nullopt : std::optional(unconfiguredReply(provider));
}

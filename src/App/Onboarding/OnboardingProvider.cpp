#include "App/Onboarding/OnboardingProvider.h"

using namespace Qt::StringLiterals;

const QList<OnboardingProvider> &OnboardingProvider::all()
{
    using enum BrillhavenSettings::LLMProvider;
    static const QList<OnboardingProvider> table{
        {u"grok"_s, u"Grok CLI"_s, u"Use your existing Grok OAuth login, if present."_s, Grok},
        {u"codex"_s, u"Codex CLI"_s, u"Use your existing ChatGPT/Codex OAuth login, if present."_s, OpenAI},
        {u"claude"_s, u"Claude"_s,
         u"Claude CLI OAuth detection or Anthropic API key. Subscription API access is unverified."_s, Claude},
        {u"openrouter"_s, u"OpenRouter"_s, u"One key, many models"_s, Local},
    };
    return table;
}

std::optional<OnboardingProvider> OnboardingProvider::withId(const QString &id)
{
    const auto row = std::ranges::find(all(), id, &OnboardingProvider::id);
    return row == all().end() ? std::nullopt : std::optional(*row);
}

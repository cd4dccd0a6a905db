#include "App/Onboarding/OnboardingProvider.h"

#include "Settings/BrainSettings.h"

using namespace Qt::StringLiterals;

const QList<OnboardingProvider> &OnboardingProvider::all()
{
    static const QList<OnboardingProvider> table = [] {
        QList<OnboardingProvider> cards;
        for (const LLMProvider brain : BrainService::offered()) {
            if (const auto &card = BrainService::of(brain).setup)
                cards << OnboardingProvider{*card, brain};
        }
        std::ranges::sort(cards, {}, &OnboardingProvider::place);
        return cards;
    }();
    return table;
}

std::optional<OnboardingProvider> OnboardingProvider::withId(const QString &id)
{
    const auto row = std::ranges::find(all(), id, &OnboardingProvider::id);
    return row == all().end() ? std::nullopt : std::optional(*row);
}

std::optional<OnboardingProvider> OnboardingProvider::inUse()
{
    const auto brain = OrchestratorBrainScope::Snapshot::fromSettings();
    const auto row = std::ranges::find_if(all(), [&brain](const OnboardingProvider &card) {
        return card.brain == brain.provider && (card.serverAddress.isEmpty() || card.serverAddress == brain.baseURL);
    });
    return row == all().end() ? std::nullopt : std::optional(*row);
}

QString OnboardingProvider::keyName() const
{
    return serverAddress.isEmpty() ? BrainService::of(brain).keyName : name + " API key"_L1;
}

bool OnboardingProvider::hasKey() const
{
    const auto &file = BrainService::of(brain).keyFile;
    return serverAddress.isEmpty() ? file && file->key()
                                   : !BrillhavenSettings::llmLocalAPIKey.of(serverAddress).isEmpty();
}

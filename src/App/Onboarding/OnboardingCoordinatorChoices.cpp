#include "App/Onboarding/OnboardingCoordinator.h"

#include "App/Onboarding/HotkeyClashPolicy.h"
#include "App/Onboarding/OnboardingProvider.h"
#include "App/Onboarding/OnboardingProviderProbe.h"
#include "App/Onboarding/OnboardingSpawn.h"
#include "Platform/Background.h"
#include "Settings/BrainSettings.h"
#include "Settings/HotkeySettings.h"
#include "Voice/Credentials/KeyFile.h"

using namespace Qt::StringLiterals;
using namespace BrillhavenSettings;

bool OnboardingCoordinator::clashStillLive() const
{
    return std::ranges::any_of(detected(), [this](const OnboardingNeighbor &neighbor) {
        return neighbor.kind == OnboardingNeighbor::Kind::Dictation && neighbor.clashesWithDefaults
            && !resolvedClashIDs().contains(neighbor.id);
    });
}

void OnboardingCoordinator::chooseBrillhavenForTalkAndType()
{
    setWantDefault(true);
    QSet<QString> resolved = resolvedClashIDs();
    for (const OnboardingNeighbor &neighbor : detected()) {
        if (neighbor.clashesWithDefaults)
            resolved << neighbor.id;
    }
    setResolvedClashIDs(resolved);
    applyResolvedHotkeys();
}

void OnboardingCoordinator::applyResolvedHotkeys()
{
    using HotkeyClashPolicy::Clash;
    const HotkeyClashPolicy::Resolved keys = HotkeyClashPolicy::resolve(clashStillLive() ? Clash::Yes : Clash::No);
    saveHotkey(Hotkey::Type, keys.type);
    Q_EMIT HotkeyNotifications::shared().brillhavenHotkeysDidChange();
    saveHotkey(Hotkey::Talk, keys.talk);
    Q_EMIT HotkeyNotifications::shared().brillhavenHotkeysDidChange();
}

void OnboardingCoordinator::setProviderID(const QString &id)
{
    if (id != providerID()) {
        forgetProviderTest();
        writeProviderKey({}); // the key was typed for the former provider
    }
    writeProviderID(id);
}

void OnboardingCoordinator::setProviderKey(const QString &key)
{
    const bool isAnother = key != providerKey();
    writeProviderKey(key);
    if (isAnother)
        forgetProviderTest();
}

void OnboardingCoordinator::forgetProviderTest()
{
    m_providerTest.stop();
    setProviderTested(false);
    setProviderError({});
    setSpawnVerified(false); // the launch check was about the former provider's agent
    setLastSpawnDetail({});
}

/// Empty if the key was saved. That of a local server is saved later, with the settings.
static QString problemOfSaving(const QString &key, const OnboardingProvider &provider)
{
    if (!provider.serverAddress.isEmpty())
        return {};
    const CredentialOutcome outcome = BrainService::of(provider.brain).saveKey(key);
    return outcome ? QString() : outcome.error().sentence;
}

void OnboardingCoordinator::testProvider(Then then)
{
    const auto test = [id = providerID(), key = KeyFile::pasted(providerKey())] {
        const QString obstacle = OnboardingProviderProbe::obstacle(id, key);
        return obstacle.isEmpty() && !key.isEmpty() ? problemOfSaving(key, *OnboardingProvider::withId(id)) : obstacle;
    };
    Background::run(this, test, [this, then, stop = m_providerTest.renew()](const QString &obstacle) {
        if (stop.stop_requested())
            return;
        const bool hasPassed = obstacle.isEmpty();
        setProviderTested(hasPassed);
        setProviderError(hasPassed ? std::nullopt : std::optional(obstacle));
        if (hasPassed) {
            applyProviderToHouseBrain();
            if (then == Then::Advance && step() == Step::Brain)
                advance();
        }
    });
}

void OnboardingCoordinator::applyProviderToHouseBrain()
{
    const auto provider = OnboardingProvider::withId(providerID());
    if (!provider)
        return;
    llmProvider.set(provider->brain);
    if (!provider->serverAddress.isEmpty()) {
        llmLocalBaseURL.set(provider->serverAddress);
        if (!llmLocalModel.isChosen())
            llmLocalModel.set(provider->serverModel);
        if (const QString key = KeyFile::pasted(providerKey()); !key.isEmpty())
            llmLocalAPIKey.set(key);
    }
    Q_EMIT houseBrainChanged();
}

OnboardingSpawnRecipe OnboardingCoordinator::spawnRecipe() const
{
    // Without a usable provider there may be no agent to start, so only the shell is checked.
    const QString provider = providerTested() ? providerID() : u"apple"_s;
    return OnboardingSpawnRecipe::make(codingSurface().value_or(CodingSurfaceKind::Tui), preferredIde(), preferredTui(),
                                       provider, detected());
}

QCoro::Task<> OnboardingCoordinator::spawnTest()
{
    if (isSpawning())
        co_return;
    setIsSpawning(true);
    setSpawnVerified(false);
    const std::stop_token stop = m_life.token();
    const OnboardingSpawn::Outcome result = co_await OnboardingSpawn::defaultSpawn(spawnRecipe());
    if (stop.stop_requested())
        co_return;
    setLastSpawnDetail(result.line);
    setHasSpawned(result.isStarted);
    setSpawnVerified(result.isStarted);
    setIsSpawning(false);
}

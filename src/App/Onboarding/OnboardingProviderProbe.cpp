#include "App/Onboarding/OnboardingProviderProbe.h"

#include "App/Onboarding/OnboardingProvider.h"
#include "Platform/Platform.h"
#include "Settings/CodingAgent.h"

#include <QFileInfo>
#include <QProcessEnvironment>

using namespace Qt::StringLiterals;

QString OnboardingProviderProbe::which(const QString &name)
{
    const QString home = Platform::current().folders.home;
    const QStringList usual{home + "/.grok/bin"_L1, home + "/.local/bin"_L1, u"/opt/homebrew/bin"_s,
                            u"/usr/local/bin"_s};
    for (const QString &folder : usual + qEnvironmentVariable("PATH").split(u':', Qt::SkipEmptyParts)) {
        const QFileInfo candidate(folder + u'/' + name);
        if (candidate.isFile() && candidate.isExecutable())
            return candidate.filePath();
    }
    return {};
}

bool OnboardingProviderProbe::oauthAvailable(const QString &providerID, const QProcessEnvironment &environment)
{
    const QString home = environment.value(u"HOME"_s, Platform::current().folders.home);
    return std::ranges::any_of(std::array{LiveAgentKind::Codex, LiveAgentKind::Grok}, [&](LiveAgentKind kind) {
        return providerID == CodingAgents::of(kind).source
            && QFileInfo::exists(CodingAgents::folder(kind, home, environment) + "/auth.json"_L1);
    });
}

QString OnboardingProviderProbe::obstacle(const QString &providerID, const QString &key)
{
    const auto provider = OnboardingProvider::withId(providerID);
    if (!provider)
        return u"Unknown provider"_s;

    if (!provider->keyName().isEmpty())
        return key.trimmed().isEmpty() && !provider->hasKey() ? u"Paste a key. Nothing was saved."_s : QString();
    if (!oauthAvailable(providerID, QProcessEnvironment::systemEnvironment()) && which(providerID).isEmpty())
        return providerID + " is not installed"_L1;
    // Also with the provider's tool installed or signed in, Brillhaven may lack what it needs to ask the provider.
    return BrainConfig::of(OrchestratorBrainScope::Snapshot::of(provider->brain)).missingCredential();
}

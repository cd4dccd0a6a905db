/*
 * Hands out the records that describe the language-model services, and words what the user is told
 * about their keys. The basic records are built once and shared. A lookup by snapshot, or by a
 * configuration that isn't a subscription, works on a copy, which `adapt` may fit to the server's
 * address without touching the shared one.
 */
#include "Voice/Brains/BrainService.h"

using namespace Qt::StringLiterals;

QString BrainService::atStart(const QString &name)
{
    // `front` needs at least one character, so the empty name is returned as it is.
    return name.isEmpty() ? name : name.front().toUpper() + name.sliced(1);
}

const BrainService &BrainService::of(LLMProvider provider)
{
    using namespace BrainServices;
    // In the order of the enumeration. Never destroyed: a question may still be answered while the process ends.
    static const auto &services = *new std::array{openAI(), local(), grok(), claude(), onDevice(), nim()};
    // The index isn't checked: a provider added to the enumeration needs its record at the same
    // place in the array.
    return services[size_t(provider)];
}

BrainService BrainService::of(const OrchestratorBrainScope::Snapshot &brain)
{
    BrainService service = of(brain.provider);
    if (service.adapt)
        service.adapt(service, brain.baseURL);
    return service;
}

BrainService BrainService::asSet(LLMProvider provider)
{
    return of(OrchestratorBrainScope::Snapshot::of(provider));
}

BrainService BrainService::of(const BrainConfig &brain)
{
    // A subscription has no provider of its own, so only the transport can tell it apart.
    if (brain.transport == BrainConfig::Subscription)
        return BrainServices::subscription();
    return of(OrchestratorBrainScope::Snapshot{.provider = brain.provider, .baseURL = brain.baseURL});
}

QList<LLMProvider> BrainService::offered()
{
    QList<LLMProvider> providers = Cases::all<LLMProvider>();
    providers.removeOne(LLMProvider::AppleFoundation); // what the setting holds until one is chosen
    return providers;
}

CredentialOutcome BrainService::saveKey(const QString &typed) const
{
    const QString key = KeyFile::pasted(typed);
    // With an empty `keyPrefix` the test for the beginning passes for every text, and the message
    // then leaves the prefix out.
    if (key.isEmpty() || !key.startsWith(keyPrefix) || !KeyFile::isOneWord(key))
        return CredentialFailure{keyPrefix.isEmpty() ? u"That is no %1."_s.arg(keyName)
                                                     : u"That is no %1: they begin with %2."_s.arg(keyName, keyPrefix)};
    if (!keyFile->save(key))
        return CredentialFailure{u"Could not save the %1."_s.arg(keyName)};
    return u"%1 saved (%2)."_s.arg(keyName, KeyFile::masked(key));
}

QString BrainService::keyStatus() const
{
    // A key from the environment is reported first, even if another one is saved in the file.
    if (const auto key = keyFile->keyFromEnvironment())
        return u"%1 from environment (%2)"_s.arg(keyName, KeyFile::masked(*key));
    const auto key = keyFile->savedKey();
    return key ? u"%1 saved (%2)"_s.arg(keyName, KeyFile::masked(*key)) : u"No %1 yet"_s.arg(keyName);
}

QString BrainService::keyPlaceholder() const
{
    return keyPrefix.isEmpty() ? keyName : u"%1… paste %2"_s.arg(keyPrefix, keyName);
}

QString BrainService::keyNote() const
{
    return keyFile ? u"Get a key at %1 · or set %2. Saved in ~/.brillhaven/%3."_s.arg(keySource, keyFile->variable,
                                                                                      keyFile->fileName)
                   : QString();
}

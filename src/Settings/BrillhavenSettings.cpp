/*
 * Opens the store that all settings share and brings it up to date before anyone gets it.
 * LiveStore's constructor first copies old settings from the standard preferences, then removes
 * two entries that must not stay. Both steps use the store directly, since liveStore would lead
 * back to the LiveStore being built.
 */
#include "Settings/BrillhavenSettings.h"

#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

/// Settings lay among the standard preferences before they had a store of their own.
static void migrateFromStandardIfNeeded(PreferenceStore &store)
{
    constexpr QStringView marker = u"brillhaven.migratedPrefsSuiteV1";
    const PreferenceStore &standard = Platform::current().preferences->standard();
    // A store that couldn't be read looks empty, so the copy waits, without a marker, until both
    // can be read.
    if (store.value(marker) || !store.isRead() || !standard.isRead())
        return;

    // Either key shows that the store is already in use, and then nothing is copied.
    const bool isPopulated = store.value(u"brillhaven.voiceBackend") || store.value(u"brillhaven.llmProvider");
    if (!isPopulated) {
        for (const auto &[key, value] : standard.entries()) {
            const bool isSetting = key.startsWith("brillhaven."_L1) || key.startsWith("bh.dictation."_L1);
            if (isSetting && !store.value(key))
                store.set(key, value);
        }
    }
    store.set(marker, true);
    store.flush();
}

namespace {

struct LiveStore
{
    LiveStore()
    {
        migrateFromStandardIfNeeded(store);
        // Older versions kept parts of passwords' hashes there.
        for (const QStringView key : {u"brillhaven.secretMarkSalt", u"brillhaven.learnedSecrets"})
            store.set(key, std::nullopt);
    }

    PreferenceStore &store = Platform::current().preferences->suite(u"com.corvanel.brillhaven"_s);
};

} // namespace

PreferenceStore &BrillhavenSettings::liveStore()
{
    return Platform::current().shared<LiveStore>().store;
}

void BrillhavenSettings::persist(std::optional<PreferenceValue> value, QStringView key)
{
    liveStore().set(key, std::move(value));
}

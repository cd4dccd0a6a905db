#include "Settings/BrillhavenSettings.h"

#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

/// Settings lay among the standard preferences before they had a store of their own.
static void migrateFromStandardIfNeeded(PreferenceStore &store)
{
    constexpr QStringView marker = u"brillhaven.migratedPrefsSuiteV1";
    if (store.value(marker))
        return;

    const bool isPopulated = store.value(u"brillhaven.voiceBackend") || store.value(u"brillhaven.llmProvider");
    if (!isPopulated) {
        for (const auto &[key, value] : Platform::current().preferences->standard().entries()) {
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
    LiveStore() { migrateFromStandardIfNeeded(store); }

    static PreferenceStore &open()
    {
        Preferences &preferences = *Platform::current().preferences;
        PreferenceStore *suite = preferences.suite(u"com.corvanel.brillhaven"_s);
        return suite ? *suite : preferences.standard();
    }

    PreferenceStore &store = open();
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

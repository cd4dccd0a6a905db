#include "Settings/BrillhavenSettings.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

static const QString suiteName = u"com.corvanel.brillhaven"_s;

TEST(BrillhavenSettings, takeOverOlderSettingsOnce)
{
    using Entries = PreferenceStore::Entries;
    const auto marker = std::pair(u"brillhaven.migratedPrefsSuiteV1"_s, PreferenceValue(true));
    const auto provider = std::pair(u"brillhaven.llmProvider"_s, PreferenceValue(u"claude"_s));
    const auto ownProvider = std::pair(u"brillhaven.llmProvider"_s, PreferenceValue(u"nim"_s));
    const auto backend = std::pair(u"brillhaven.voiceBackend"_s, PreferenceValue(u"rivudero"_s));
    const auto mode = std::pair(u"bh.dictation.mode"_s, PreferenceValue(u"transcribe"_s));
    const auto ownMode = std::pair(u"bh.dictation.mode"_s, PreferenceValue(u"translate"_s));
    const auto answer = std::pair(u"bh.onboarding.provider"_s, PreferenceValue(u"claude"_s));
    const auto oldMarker = std::pair(marker.first, PreferenceValue(false));

    const struct { const char *name; Entries standard, suite, expected; } cases[] = {
        {"first launch", {provider, mode, answer}, {}, {provider, mode, marker}},
        {"nothing to take over", {}, {}, {marker}},
        {"the suite's own value stays", {provider, mode}, {ownMode}, {provider, ownMode, marker}},
        {"a suite with a voice backend is complete", {provider, mode}, {backend}, {backend, marker}},
        {"a suite with a provider is complete", {provider, mode}, {ownProvider}, {ownProvider, marker}},
        {"done before, whatever the marker says", {provider, mode}, {oldMarker}, {oldMarker}},
        {"what told of passwords goes", {}, {marker, {u"brillhaven.learnedSecrets"_s, u"[]"_s}}, {marker}},
    };
    for (const auto &[name, standard, suite, expected] : cases) {
        const TestPlatform platform;
        for (const auto &[key, value] : standard)
            platform.preferences->standard().set(key, value);
        for (const auto &[key, value] : suite)
            platform.preferences->suite(suiteName).set(key, value);

        EXPECT_EQ(BrillhavenSettings::liveStore().entries(), expected) << name;
        EXPECT_EQ(platform.preferences->standard().entries(), standard) << name;
    }
}

TEST(BrillhavenSettings, takeNothingOverWhileTheirOwnCannotBeRead)
{
    struct Away : PreferenceStore
    {
        bool isRead() const override { return false; }
    };
    struct AwaySuite : Preferences
    {
        std::unique_ptr<PreferenceStore> open(const QString &name) override
        {
            return name == suiteName ? std::make_unique<Away>() : Preferences::open(name);
        }
    };
    TestPlatform platform;
    platform.preferences = std::make_unique<AwaySuite>();
    platform.preferences->standard().set(u"brillhaven.llmProvider", u"claude"_s);
    EXPECT_TRUE(BrillhavenSettings::liveStore().entries().empty());
}

TEST(BrillhavenSettings, readTheirDefaultUntilStored)
{
    const TestPlatform platform;
    constexpr TextSetting text{u"brillhaven.text"};
    EXPECT_FALSE(BrillhavenSettings::settingsAdvanced());
    EXPECT_EQ(text(), u""_s);

    BrillhavenSettings::settingsAdvanced.set(true);
    text.set(u" A1 "_s);
    EXPECT_TRUE(BrillhavenSettings::settingsAdvanced());
    EXPECT_EQ(text(), u" A1 "_s);

    BrillhavenSettings::persist({}, BrillhavenSettings::settingsAdvanced.key);
    BrillhavenSettings::persist(QByteArray("A1"), text.key);
    EXPECT_FALSE(BrillhavenSettings::settingsAdvanced());
    EXPECT_EQ(text(), u""_s);
}

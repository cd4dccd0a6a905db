#include "Settings/Setting.h"
#include "Settings/SettingsChoices.h"

#include "Settings/SettingsTest.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

using Setting = SettingsTest;

static constexpr QStringView key = u"brillhaven.example";

TEST_F(Setting, trimsATextOnlyWhenItsRuleSays)
{
    const struct { Trim trim; QString stored, read, readBlank; } cases[] = {
        {Trim::Never, u" a\n"_s, u" a\n"_s, u" "_s},
        {Trim::OnRead, u" a\n"_s, u"a"_s, u"default"_s},
        {Trim::OnWrite, u"a"_s, u"a"_s, u" "_s},
        {Trim::Always, u"a"_s, u"a"_s, u"default"_s},
    };
    for (const auto &[trim, stored, read, readBlank] : cases) {
        const TextSetting setting{key, u"default", trim};
        setting.set(u" a\n"_s);
        EXPECT_EQ(store.text(key), stored);
        EXPECT_EQ(setting(), read);
        expectReads(setting, {{u" "_s, readBlank}, {u""_s, u"default"_s}, {qint64(3), u"3"_s}});
    }
}

TEST_F(Setting, keepsNumbersInTheirRange)
{
    const NumberSetting number{key, 1.35, 0.65, 1.9};
    expectReads(number, {{{}, 1.35}, {u"1.5"_s, 1.35}, {qQNaN(), 1.35}, {qint64(1), 1}, {0.1, 0.65}, {qInf(), 1.9}});
    number.set(7);
    number.set(qQNaN());
    EXPECT_EQ(store.number(key), 1.9);

    const WholeSetting whole{key, 30, 5, 120};
    expectReads(whole, {{45.5, 30}, {45.0, 45}, {u"45"_s, 30}, {qint64(1) << 40, 120}, {qint64(0), 5}});
    whole.set(500);
    EXPECT_EQ(store.wholeNumber(key), 120);
}

TEST_F(Setting, knowsAChoiceByItsExactWord)
{
    using enum LLMProvider;
    const ChoiceSetting<LLMProvider> choice{key, Grok};
    expectReads(choice, {{u"openai"_s, OpenAI}, {u" nim"_s, Grok}, {qint64(1), Grok}, {u"Claude"_s, Grok}});
    EXPECT_EQ(store.text(key), u"Claude"_s);
    choice.set(AppleFoundation);
    EXPECT_EQ(store.text(key), u"apple_foundation"_s);
}

TEST_F(Setting, movesAnOldSecretOnceTheSecretsAreRead)
{
    struct SlowSecrets : Secrets
    {
        bool isReady() const override { return isRead; }
        bool isRead = false;
    };
    platform.secrets = std::make_unique<SlowSecrets>();
    PreferenceStore &standard = platform.preferences->standard();
    const SecretSetting secret{key};
    store.set(key, u"old"_s);
    standard.set(key, u"old"_s);

    EXPECT_EQ(secret(), u"old"_s);
    EXPECT_TRUE(store.value(key));
    EXPECT_EQ(platform.secrets->value(key.toString()), u""_s);

    static_cast<SlowSecrets &>(*platform.secrets).isRead = true;
    EXPECT_EQ(secret(), u"old"_s);
    EXPECT_FALSE(store.value(key));
    EXPECT_FALSE(standard.value(key));
    EXPECT_EQ(platform.secrets->value(key.toString()), u"old"_s);
}

TEST_F(Setting, letsNoOldSecretComeBack)
{
    const SecretSetting secret{key, Trim::OnWrite};
    secret.set(u"new\n"_s);
    EXPECT_FALSE(store.value(key));
    expectReads(secret, {{u"old"_s, u"new"_s}});
    EXPECT_FALSE(store.value(key));

    store.set(key, u"old"_s);
    secret.set({});
    EXPECT_EQ(secret(), u""_s);
}

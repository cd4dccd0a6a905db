#include "Voice/Brains/OrchestratorBrainScope.h"

#include "Settings/BrainSettings.h"
#include "Voice/Brains/HudBrainPolicy.h"
#include "Voice/Brains/HudQueryPolicy.h"

#include "TestCredentials.h"

using namespace OrchestratorBrainScope;
using namespace Qt::StringLiterals;

using OrchestratorBrainScopeTest = TestCredentials;

TEST_F(OrchestratorBrainScopeTest, bindingsNestAndHideTheSettings)
{
    {
        const Binding outer({.model = u"outer"_s});
        BrillhavenSettings::llmProvider.set(LLMProvider::Grok);
        BrillhavenSettings::llmGrokModel.set(u"changed"_s);
        {
            const Binding inner({.model = u"inner"_s});
            EXPECT_EQ(effective().model, u"inner"_s);
        }
        EXPECT_EQ(effective().model, u"outer"_s);
    }
    EXPECT_EQ(effective().model, u"changed"_s);
}

TEST_F(OrchestratorBrainScopeTest, theHudsOwnModelReplacesOneField)
{
    BrillhavenSettings::llmProvider.set(LLMProvider::Grok);
    BrillhavenSettings::hudLlmModel.set(u" own\n"_s);
    const Snapshot main = Snapshot::fromSettings();
    EXPECT_EQ(Snapshot::forHud(), main);

    BrillhavenSettings::hudUsesSharedBrain.set(false);
    Snapshot expected = main;
    expected.model = u"own"_s;
    EXPECT_EQ(Snapshot::forHud(), expected);

    BrillhavenSettings::hudLlmProvider.set(LLMProvider::AppleFoundation);
    expected = Snapshot::of(LLMProvider::AppleFoundation);
    EXPECT_EQ(Snapshot::forHud(), expected);
    EXPECT_EQ(HudBrainPolicy::statusLabel(expected, false, {}), u"HUD No brain yet"_s);
}

TEST(HudBrainPolicy, namesModelAndCredentialInShort)
{
    const struct { QString model, status, label; } cases[] = {
        {u"openai/gpt-5.6-sol"_s, u"ChatGPT / Codex OAuth"_s, u"sol · ChatGPT"_s},
        {u"claude-sonnet-5"_s, u"API key saved (••••)"_s, u"claude-sonnet-5 · API key"_s},
        {u"more-than-twenty-signs"_s, u"Not signed in — add an API key or ChatGPT login"_s, u"more-than-twenty-s… · no auth"_s},
        {u" "_s, u""_s, u"brain · OpenAI"_s},
    };
    for (const auto &[model, status, label] : cases)
        EXPECT_EQ(HudBrainPolicy::statusLabel({LLMProvider::OpenAI, model}, true, status), label);
}

TEST(HudQueryPolicy, knowsABrowserByIdentifierNameOrTitle)
{
    EXPECT_TRUE(HudQueryPolicy::isBrowserUnderlay({}, u"com.Vivaldi.x"_s, {}));
    EXPECT_TRUE(HudQueryPolicy::isBrowserUnderlay(u"Firefox"_s, {}, {}));
    EXPECT_TRUE(HudQueryPolicy::isBrowserUnderlay({}, {}, u"Beans - YouTube"_s));
    EXPECT_FALSE(HudQueryPolicy::isBrowserUnderlay(u"Vivaldi"_s, u"com.apple.Terminal"_s, u"instagram"_s));
}

#include "Agent/Loop/SystemPrompt.h"

#include "Platform/Text.h"
#include "Settings/BrainSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Persona/VessaPersonality.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using RivuderoToolLoop::prepareSystemPrompt;

TEST(SystemPrompt, isThePersonaTheRulesTheAddendumAndTheTurnsTools)
{
    const TestPlatform platform;
    llmProvider.set(LLMProvider::Local);
    speechVerbosity.set(SpeechVerbosity::Balanced);
    const QString persona = VessaPersonality::instructions(u"live"_s, VessaPersonality::Rivudero::Yes);

    const auto whole = prepareSystemPrompt(u"live"_s, u" \n"_s, std::nullopt, LLMProvider::Local);
    EXPECT_TRUE(whole.prompt.startsWith(persona));
    EXPECT_TRUE(whole.prompt.contains(u"Terminal tiling") && whole.prompt.contains(RivuderoToolLoop::spokenLengthLine()));
    EXPECT_EQ(whole.tools.size(), 56);

    const auto narrow = prepareSystemPrompt({}, u" Be quick. "_s, QSet{u"read_file"_s, u"open_app"_s}, LLMProvider::Local);
    EXPECT_FALSE(narrow.prompt.contains(u"Terminal tiling"));
    EXPECT_TRUE(narrow.prompt.endsWith(u"\n\nBe quick.\n\n## TOOLS THIS TURN\nOnly these tools are available: open_app, "
                                       "read_file.\nDo not invent tool names outside this list."));

    EXPECT_EQ(Text::count(prepareSystemPrompt({}, {}, std::nullopt, LLMProvider::AppleFoundation).prompt), 2802);
}

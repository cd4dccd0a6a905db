#include "Agent/Loop/SystemPrompt.h"

#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "Agent/Intent/OrchestratorToolSurface.h"
#include "Agent/Tools/ToolCatalog.h"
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
    const QString persona = VessaPersonality::instructions({}, VessaPersonality::Rivudero::Yes);

    const auto whole = prepareSystemPrompt(u"live"_s, u" \n"_s, std::nullopt, LLMProvider::Local);
    EXPECT_TRUE(whole.prompt.startsWith(persona));
    EXPECT_TRUE(whole.prompt.contains(u"Terminal tiling") && whole.prompt.contains(RivuderoToolLoop::spokenLengthLine()));
    EXPECT_TRUE(whole.notes.endsWith("\nlive"_L1) && !whole.prompt.contains("live\n"_L1));
    EXPECT_EQ(whole.tools.size(), RivuderoToolLoop::tools().size() - 2); // no work that takes long

    const auto narrow = prepareSystemPrompt({}, u" Be quick. "_s, QSet{u"read_file"_s, u"open_app"_s}, LLMProvider::Local);
    EXPECT_FALSE(narrow.prompt.contains(u"Terminal tiling"));
    EXPECT_EQ(narrow.notes, u"Be quick."_s);
    EXPECT_TRUE(narrow.prompt.endsWith(u"\n\n## TOOLS THIS TURN\nOnly these tools are available: open_app, "
                                       "read_file.\nDo not invent tool names outside this list."));

    EXPECT_EQ(Text::count(prepareSystemPrompt({}, {}, std::nullopt, LLMProvider::AppleFoundation).prompt), 2802);
}

TEST(SystemPrompt, asksForNoToolThatTheTurnDoesNotOffer)
{
    const TestPlatform platform;
    llmProvider.set(LLMProvider::OpenAI);
    for (const char *question : {"why is the sky blue", "click on Play", "arrange my terminals", "write a file a.txt",
                                 "tell Claude to fix the build", "open Codex in lantern"}) {
        const TurnIntent intent = OrchestratorIntentPolicy::classify(Utterance(QString::fromUtf8(question)));
        const auto prepared = prepareSystemPrompt(u"live"_s, intent.policyAddendum(),
                                                  OrchestratorToolSurface::allowedToolNames(intent), LLMProvider::OpenAI);
        QStringList offered;
        for (const QJsonValue tool : prepared.tools)
            offered << tool["function"_L1]["name"_L1].toString();
        for (const QJsonValue tool : RivuderoToolLoop::tools()) {
            const QString name = tool["function"_L1]["name"_L1].toString();
            if (name.contains(u'_') && !offered.contains(name))
                EXPECT_FALSE(Text::containsWord(prepared.prompt + prepared.notes, name)) << question << ": " << name.toStdString();
        }
    }
}

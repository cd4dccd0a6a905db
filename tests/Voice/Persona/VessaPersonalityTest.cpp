#include "Voice/Persona/VessaPersonality.h"

#include "Settings/PersonaSettings.h"
#include "Settings/VoiceSettings.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace VessaPersonality;

TEST(VessaPersonality, textsFollowTheName)
{
    const TestPlatform platform;
    const QString text = u"You are Ilvane. Ask Vessa’s opinion; Ilvane helps {{companionName}}."_s;
    EXPECT_EQ(withCurrentName(text, uR"( N\1 )"_s), uR"(You are N\1. Ask N\1’s opinion; Ilvane helps N\1.)"_s);
    EXPECT_EQ(withCurrentName(text, u" "_s), text);

    soulName.set(u" vESSA "_s);
    soulTTSStyle.set(u"I AM VESSA, bright."_s);
    EXPECT_EQ(currentName(), u"Ilvane"_s);
    EXPECT_EQ(soulName(), u"Ilvane"_s);
    EXPECT_EQ(soulTTSStyle(), u"I AM Ilvane, bright."_s);
}

TEST(VessaPersonality, anOldPersonaIsRenewedOnceAndKeepsWhatTheUserChose)
{
    const TestPlatform platform;
    soulName.set(u"Nova"_s);
    soulPersona.set(u"A Secret Crush."_s);
    wakePhrasesRaw.set(u"hey nova"_s);
    seedIfNeeded();
    EXPECT_EQ(soulPersona(), templates().first().systemPersona);
    EXPECT_EQ(currentName(), u"Nova"_s);
    EXPECT_EQ(wakePhrasesRaw(), u"hey nova"_s);
    EXPECT_EQ(wakePhrase(), u"hey ilvane"_s);

    soulPersona.set(u"A Secret Crush."_s);
    seedIfNeeded();
    EXPECT_EQ(soulPersona(), u"A Secret Crush."_s);

    soulPersona.set({});
    soulTTSStyle.set(u"Slowly."_s);
    seedIfNeeded();
    EXPECT_EQ(soulPersona(), templates().first().systemPersona);
    EXPECT_EQ(soulTTSStyle(), u"Slowly."_s);
    EXPECT_EQ(currentName(), u"Nova"_s);
}

TEST(VessaPersonality, instructionsHoldTheBlocksThatAreSwitchedOn)
{
    const TestPlatform platform;
    soulTemplateId.set(u"concise"_s);
    const QString least = instructions(u" \n"_s, Rivudero::No);
    EXPECT_EQ(soulTagline(), u"Short answers. Real work."_s);
    EXPECT_TRUE(least.contains(u"wrong for you.\n\nYou are Ilvane — Brillhaven agent"));
    EXPECT_TRUE(least.contains(u"unless asked.\n\nSPEAK LENGTH") && least.endsWith(u"Never dump CHAT into SPEAK."));

    soulSte100Enabled.set(true);
    speechVerbosity.set(SpeechVerbosity::Detailed);
    const QString most = instructions(u" live "_s, Rivudero::Yes);
    EXPECT_TRUE(most.contains(u"unless asked.\n\n## WRITING STYLE") && most.contains(u"sentences.\n\nRIVUDERO MODE"));
    EXPECT_TRUE(most.contains(u"second pass.\n\nLIVE BRILLHAVEN STATE") && most.contains(u"only):\n live \n\nThis block"));
}

#include "Voice/Brains/BrainSwitchPolicy.h"

#include "Support.h"

using BrillhavenSettings::LLMProvider;
using namespace Qt::StringLiterals;

TEST(BrainSwitchPolicy, theCurrentChoiceIsAmongTheChipsOnce)
{
    const BrainChoice a{u"grok"_s, u"a"_s}, b{u"grok"_s, u"b"_s};
    BrainSwitchState state{.provider = LLMProvider::Grok, .selectedModel = u"b"_s, .recents = {{u"gone"_s, u"x"_s}, a, b}};
    EXPECT_EQ(BrainSwitchPolicy::chips(state, 3), (QList<BrainChip>{{a, false}, {b, true}}));
    state.selectedModel = u"c"_s;
    EXPECT_EQ(BrainSwitchPolicy::chips(state, 2), (QList<BrainChip>{{{u"grok"_s, u"c"_s}, true}, {a, false}}));
}

TEST(BrainSwitchPolicy, notesAnotherModelThanTheChosenOne)
{
    const struct { QString answering; std::optional<QString> turbo, note; } cases[] = {
        {u" a\n"_s, u"a"_s, {}}, {u"b"_s, u"c"_s, u"Super Fast answers with c"_s}, {u" b"_s, QString(), u"Answering with b"_s}};
    for (const auto &[answering, turbo, note] : cases)
        EXPECT_EQ(BrainSwitchPolicy::mismatchNote({.selectedModel = u"a"_s, .answeringModel = answering, .turboModel = turbo}), note);
}

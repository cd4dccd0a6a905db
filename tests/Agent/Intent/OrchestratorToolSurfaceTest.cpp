#include "Agent/Intent/OrchestratorToolSurface.h"

#include "Agent/Intent/AddendumTexts.h"
#include "Agent/Intent/AppleFoundationOrchestratorPolicy.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using K = IntentKind;
using A = ActionHint;

TEST(OrchestratorToolSurface, offersWhatTheActionsNeed)
{
    const TestPlatform platform;
    const auto offers = [](const TurnIntent &intent, const QString &tool) { return OrchestratorToolSurface::allowedToolNames(intent).contains(tool); };
    for (const A action : Cases::all<A>())
        EXPECT_TRUE(offers({{K::Action}, {action}}, AddendumTexts::of(action).tool.toString())) << int(action);
    EXPECT_EQ(AddendumTexts::of(A::Travel).tool.toString(), u"open_path"_s);
    EXPECT_FALSE(offers({{K::Action}, {A::HandOff}}, u"open_agent"_s));
    EXPECT_TRUE(offers({{K::Action}, {A::OpenGrok, A::HandOff}}, u"open_agent"_s));
    EXPECT_TRUE(offers({{K::Chat}}, u"mac_labels"_s)) << "is there a typo?";
    EXPECT_FALSE(offers({{K::Chat}}, u"arrange_terminals"_s));
    const auto afterTiling = OrchestratorToolSurface::allowedToolNames({{K::Chat}}, {u"organize_sessions"_s});
    EXPECT_TRUE(afterTiling.contains(u"arrange_terminals"_s)) << "No, side by side";
    EXPECT_TRUE(offers({{K::Planning}}, u"configure_open_voice"_s));
    EXPECT_FALSE(offers({{K::Planning}, {A::OpenApp}}, u"configure_open_voice"_s));

    using BrillhavenSettings::LLMProvider;
    using AppleFoundationOrchestratorPolicy::filterAllowedTools;
    EXPECT_EQ(filterAllowedTools(QSet{u"bash"_s, u"open_app"_s}, LLMProvider::AppleFoundation), QSet{u"open_app"_s});
    EXPECT_EQ(filterAllowedTools(std::nullopt, LLMProvider::Local), std::nullopt);
}

#include "Agent/Approval/AskBeforeStarting.h"

#include "Home/GeneratedHome.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(AskBeforeStarting, warnsOfAFolderWhereNoAgentHasWorked)
{
    const TestPlatform platform;
    GeneratedHome home(platform.folders.home);
    const QString known = home.addProject(u"lantern"_s), unknown = home.addProject(u"lib"_s);
    home.add({.id = u"00000001-0000-4000-8000-000000000000"_s, .folder = known, .lastActive = platform.clock->now().addDays(-3)});
    const struct
    {
        LiveAgentKind kind;
        QString folder;
        bool isWarned;
    } cases[] = {
        {LiveAgentKind::OpenCode, unknown, true},
        {LiveAgentKind::OpenCode, known, false},
        {LiveAgentKind::OpenCode, platform.folders.home, false},
        {LiveAgentKind::Claude, unknown, false}, // it asks by itself
    };
    for (const auto &[kind, folder, isWarned] : cases)
        EXPECT_EQ(wait(AskBeforeStarting::warningOf(kind, folder)).has_value(), isWarned) << int(kind) << folder.toStdString();
}
